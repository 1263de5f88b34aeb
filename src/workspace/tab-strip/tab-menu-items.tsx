/*
 * Turns the entries that buildWorkspaceTabMenuEntries yields into menu rows: a separator for those
 * of that kind, and otherwise an item with its icon, its label and, where there is one, a muted
 * hint at the end. The caller brings the tab, its neighbours, the surface and the actions, so the
 * context menu and the dropdown share these rows.
 */
import { useTranslation } from "react-i18next";
import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { MenuItem } from "@/ui/menu/menu-item";
import { MenuSeparator } from "@/ui/menu/menu-rows";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { buildWorkspaceTabMenuEntries, type WorkspaceTabMenu } from "./tab-menu-entries";

/** The rows of a tab's menu, whether a button or the pointer has opened it. */
export function TabMenuItems(menu: Omit<WorkspaceTabMenu, "t">) {
  const { t } = useTranslation();
  // The translation function is added here, which is why the props leave it out.
  return buildWorkspaceTabMenuEntries({ ...menu, t }).map((entry) =>
    entry.kind === "separator" ? (
      <MenuSeparator key={entry.key} />
    ) : (
      <MenuItem
        key={entry.key}
        testID={entry.testID}
        disabled={entry.disabled ?? false}
        {...(entry.tooltip && { tooltip: entry.tooltip })}
        leading={<ThemedIcon icon={entry.icon} size={16} color={foregroundMuted} />}
        trailing={
          entry.hint && (
            <Text numberOfLines={1} style={styles.hint}>
              {entry.hint}
            </Text>
          )
        }
        onSelect={entry.onSelect}
      >
        {entry.label}
      </MenuItem>
    ),
  );
}

const styles = StyleSheet.create(({ colors, text }) => ({ hint: { color: colors.foregroundMuted, ...text.caption } }));
