/*
 * Draws the settings list of the sidebar's entries, where each can be moved up or down and shown
 * or hidden. Order and visibility belong to the nav items hook: the rows keep no copy, but call
 * its move and setVisible with the item's key and draw what the hook then returns. An entry is
 * either a plugin group or an item with its own label, and the row tells them apart to find the
 * name, icon and keys.
 */
import { useRef } from "react";
import { useTranslation } from "react-i18next";
import { Text, View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { resolvePluginIcon } from "@/plugins/icons/plugin-icon";
import { useSidebarNavItems } from "@/sidebar/nav/use-sidebar-nav-items";
import { IconButton } from "@/ui/controls/icon-button";
import { Switch } from "@/ui/controls/switch";
import { ArrowDown, ArrowUp } from "@/ui/icons";
import { Shortcut } from "@/ui/keyboard/shortcut";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import { useShortcutKeys } from "@/ui/shortcuts/use-shortcut-keys";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";

/**
 * Derived from the hook, so that the types of the row's props follow when the hook changes.
 */
type Nav = ReturnType<typeof useSidebarNavItems>;

/** What stands above the list of workspaces, in which order. What is hidden there can be shown again here. */
export function SidebarNavSection() {
  const { t } = useTranslation();
  const { items, move, setVisible } = useSidebarNavItems();
  return (
    <SettingsSection title={t("settings.appearance.sidebar.title")} info={t("settings.appearance.sidebar.description")}>
      <SettingsCard>
        {items.map((item, index) => (
          <SidebarNavRow
            key={item.key}
            item={item}
            above={index}
            below={items.length - 1 - index}
            move={move}
            setVisible={setVisible}
          />
        ))}
      </SettingsCard>
    </SettingsSection>
  );
}

interface RowProps extends Pick<Nav, "move" | "setVisible"> {
  item: Nav["items"][number];
  /** How many rows there are on either side. */
  above: number;
  /**
   * Of four rows, the second has 1 above and 4 - 1 - 1 = 2 below. Zero disables the button for
   * that direction.
   */
  below: number;
}

function SidebarNavRow({ item, above, below, move, setVisible }: RowProps) {
  const { t } = useTranslation();
  const compact = useIsCompactFormFactor();
  // The presence of the group field tells the two sorts of entry apart, and also narrows the type
  // for the shortcut, label and icon below.
  const isPlugins = "group" in item;
  // A hook has to run on every render, so a plugin group passes null rather than skipping the
  // call.
  const shortcut = useShortcutKeys(isPlugins ? null : item.shortcut);
  // A group's title is shown as it is, while the label of another item is a translation key.
  const label = isPlugins ? item.group.title : t(item.label);
  // Both buttons are reachable from the row, since the press handler of each may focus the other.
  const upButton = useRef<HostInstance>(null);
  const downButton = useRef<HostInstance>(null);
  // Shared by both buttons; "as const" keeps the size a literal type instead of widening it to
  // string.
  const button = { size: "small", compact, hidesTooltip: true } as const;
  return (
    <View role="group" aria-label={label} style={styles.row}>
      <ThemedIcon
        icon={isPlugins ? resolvePluginIcon(item.group.icon) : item.icon}
        size={ICON_SIZE.md}
        color={foregroundMuted}
      />
      <Text numberOfLines={1} style={styles.label}>
        {label}
      </Text>
      <Shortcut chord={shortcut} />
      <IconButton
        {...button}
        ref={upButton}
        icon={ArrowUp}
        label={t("settings.appearance.sidebar.moveUp")}
        disabled={above === 0}
        onPress={() => {
          // The pressed button is about to be disabled, and would take the focus along. The same below.
          if (above === 1) downButton.current?.focus();
          move(item.key, "up");
        }}
      />
      <IconButton
        {...button}
        ref={downButton}
        icon={ArrowDown}
        label={t("settings.appearance.sidebar.moveDown")}
        disabled={below === 0}
        onPress={() => {
          if (below === 1) upButton.current?.focus();
          move(item.key, "down");
        }}
      />
      <Switch
        value={item.visible}
        onValueChange={(isVisible) => setVisible(item.key, isVisible)}
        accessibilityLabel={label}
      />
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  row: { flexDirection: "row", alignItems: "center", gap: spacing[2], paddingHorizontal: spacing[4], minHeight: 52 },
  label: { flex: 1, minWidth: 0, marginLeft: spacing[1], color: colors.foreground, ...text.body },
}));
