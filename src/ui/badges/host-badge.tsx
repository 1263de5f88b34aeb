import { Text, View } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import type { IdentityColorName } from "@/base/identity-color-names";
import { Server } from "../icons";
import { identityForeground } from "../theme/identity-colors";

export const HOST_BADGE_ICON_SIZE = 12;

interface Props {
  serverId: string;
  label: string;
  color: "none" | IdentityColorName;
  /** Else the icon stands alone, and only screen readers are told the name. */
  showLabel: boolean;
}

/** On which host something is. In a crowded line it is the first to give way. */
export function HostBadge({ serverId, label, color, showLabel }: Props) {
  const { colors, colorScheme } = useUnistyles().theme;
  const tint = color === "none" ? colors.foregroundMuted : identityForeground(color, colorScheme);
  return (
    <View role="img" aria-label={label} testID={`host-badge-${serverId}`} style={styles.badge}>
      <Server size={HOST_BADGE_ICON_SIZE} color={tint} />
      {showLabel && (
        <Text numberOfLines={1} style={[styles.label, { color: tint }]}>
          {label}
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
  label: { flexShrink: 1, ...text.caption },
}));
