/*
 * Shows the chosen host on a button and opens a `HostPicker` from it. The choice belongs to the
 * caller: it comes in as `selectedHost` and goes out through `onSelectHost`, while only the open
 * state is kept here. A press opens the list, and the picker closes it through `onOpenChange`.
 */
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, Text, View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { HostProfile } from "@/host-runtime/hosts/host-profile";
import { ChevronDown, Server } from "@/ui/icons";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { HostPicker } from "./host-picker";
import { ALL_HOSTS_OPTION_ID, getHostPickerLabel } from "./host-picker-options";
import { HostStatusDotSlot } from "./host-status-dot";

interface Props {
  hosts: readonly HostProfile[];
  /** A server id, or `ALL_HOSTS_OPTION_ID`. */
  selectedHost: string;
  /**
   * Gets a server id or `ALL_HOSTS_OPTION_ID`. The picker's entries for adding a host or enabling
   * the daemon are not asked for here, so neither can arrive.
   */
  onSelectHost: (id: string) => void;
  includeAllHost?: boolean;
  triggerTestID?: string;
  hostOptionTestID?: (serverId: string) => string;
}

/** Narrows a list down to what one host has. */
export function HostFilter({
  hosts,
  selectedHost,
  onSelectHost,
  includeAllHost = true,
  triggerTestID,
  hostOptionTestID,
}: Props) {
  const { t } = useTranslation();
  const [isOpen, setIsOpen] = useState(false);
  // Sits on a plain wrapper around the button. `collapsable={false}` keeps React Native from
  // flattening that view away, which would leave the picker nothing to measure.
  const anchor = useRef<HostInstance>(null);
  // The label and the list get the same `includeAllHost`. A selection that is no longer among the
  // hosts thus reads as all hosts where that can be chosen, and otherwise as a prompt to choose.
  const label = getHostPickerLabel(hosts, selectedHost, { includeAllHost }, t);
  return (
    <HostPicker
      hosts={hosts}
      value={selectedHost}
      onSelect={onSelectHost}
      open={isOpen}
      onOpenChange={setIsOpen}
      anchorRef={anchor}
      includeAllHost={includeAllHost}
      title={t("common.hostPicker.filterTitle")}
      {...(hostOptionTestID && { hostOptionTestID })}
    >
      <View ref={anchor} collapsable={false} style={styles.anchor}>
        <Pressable
          role="button"
          aria-label={t("common.hostPicker.filter", { host: label })}
          aria-expanded={isOpen}
          testID={triggerTestID}
          onPress={() => setIsOpen(true)}
          style={({ pressed }) => [styles.trigger, pressed && styles.pressed]}
        >
          {selectedHost === ALL_HOSTS_OPTION_ID ? (
            <ThemedIcon icon={Server} size={ICON_SIZE.sm} color={foregroundMuted} />
          ) : (
            <HostStatusDotSlot serverId={selectedHost} />
          )}
          <Text numberOfLines={1} style={styles.label}>
            {label}
          </Text>
          <ThemedIcon icon={ChevronDown} size={ICON_SIZE.sm} color={foregroundMuted} />
        </Pressable>
      </View>
    </HostPicker>
  );
}

/**
 * The label may shrink and the anchor is never wider than its parent, so a long name is cut to one
 * line and the chevron stays in view.
 */
const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  anchor: { alignSelf: "flex-start", maxWidth: "100%" },
  trigger: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    minHeight: { xs: 44, md: 32 },
    paddingHorizontal: spacing[3],
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: borderRadius.md,
    _web: { _hover: { backgroundColor: colors.highlight.hovered } },
  },
  pressed: { backgroundColor: colors.highlight.pressed },
  label: { flexShrink: 1, color: colors.foreground, ...text.bodyStrong },
}));
