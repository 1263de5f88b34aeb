import { Text, View } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import type { IdentityColorName } from "@/base/identity-color-names";
import { Server } from "../icons";
import { identityForeground } from "../theme/identity-colors";

export const HOST_BADGE_ICON_SIZE = 12;

interface Props {
  serverId: string;
  label: string;
  /** The end of the label, in brackets, that tells it from another host of its name. It is the last to be cut. */
  distinction?: string | null;
  color: "none" | IdentityColorName;
  /** False: the icon stands alone, and only screen readers are told the name. */
  showLabel: boolean;
}

/** On which host something is. In a crowded line it is the first to give way. */
export function HostBadge({ serverId, label, distinction, color, showLabel }: Props) {
  const { colors, colorScheme } = useUnistyles().theme;
  // Numbered addresses and ports differ at their ends, and the names of machines at their beginnings.
  const differsAtEnd = !!distinction && /\d$/.test(distinction);
  const tint = color === "none" ? colors.foregroundMuted : identityForeground(color, colorScheme);
  return (
    <View
      role="img"
      aria-label={label}
      testID={`host-badge-${serverId}`}
      style={[styles.badge, !!distinction && styles.needed]}
    >
      <Server size={HOST_BADGE_ICON_SIZE} color={tint} />
      {showLabel && (
        <Text numberOfLines={1} style={[styles.label, { color: tint }]}>
          {distinction ? label.slice(0, -` (${distinction})`.length) : label}
        </Text>
      )}
      {showLabel && distinction && (
        <Text
          numberOfLines={1}
          ellipsizeMode={differsAtEnd ? "head" : "tail"}
          style={[styles.distinction, differsAtEnd && styles.cutAtStart, { color: tint }]}
        >
          {`\u2066(${distinction})\u2069`}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create(({ text }) => ({
  badge: {
    flexDirection: "row",
    alignItems: "center",
    gap: 3,
    flexShrink: 100,
    minWidth: HOST_BADGE_ICON_SIZE,
    overflow: "hidden",
  },
  needed: { flexShrink: 0.5 },
  label: { flexShrink: 1000, ...text.caption },
  distinction: { flexShrink: 1, ...text.caption },
  // Browsers cut the beginning only of text that runs from right to left.
  cutAtStart: { _web: { direction: "rtl" } },
}));
