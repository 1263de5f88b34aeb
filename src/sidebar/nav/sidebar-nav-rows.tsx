/*
 * Draws the visible navigation items in the person's order, each as a built-in or a plugin row.
 * Both kinds get the same `onBeforeNavigate` and end in a `SidebarHeaderRow`.
 */
import { usePathname } from "expo-router";
import { useTranslation } from "react-i18next";
import { View, type StyleProp, type ViewStyle } from "react-native";
import { useKeyboardActionDispatcher } from "@/ui/keyboard/keyboard-action-dispatcher-provider";
import { useShortcutKeys } from "@/ui/shortcuts/use-shortcut-keys";
import type { SidebarNavEntry } from "./builtin-nav-items";
import { PluginNavRow } from "./plugin-nav-row";
import { SidebarHeaderRow } from "./sidebar-header-row";
import { useSidebarNavItems } from "./use-sidebar-nav-items";

interface Props {
  style?: StyleProp<ViewStyle>;
  /** Called with each press, before it leads anywhere. */
  onBeforeNavigate?: (() => void) | undefined;
}

/** What stands above the list of workspaces; nothing at all where the person has hidden all of it. */
export function SidebarNavRows({ style, onBeforeNavigate }: Props) {
  // The hook returns hidden items as well, so they are dropped here.
  const visible = useSidebarNavItems().items.filter((item) => item.visible);
  if (visible.length === 0) return null;
  // Only plugin items have a `group`, which tells the two kinds apart.
  return (
    <View style={style}>
      {visible.map((item) =>
        "group" in item ? (
          <PluginNavRow key={item.key} group={item.group} onBeforeNavigate={onBeforeNavigate} />
        ) : (
          <NavRow key={item.key} item={item} onBeforeNavigate={onBeforeNavigate} />
        ),
      )}
    </View>
  );
}

/**
 * A component of its own, since hooks cannot be called in the loop over the items. The row is
 * active wherever its route is part of the path, so also on pages below it; an entry without a
 * route never is.
 */
function NavRow({ item, onBeforeNavigate }: Pick<Props, "onBeforeNavigate"> & { item: SidebarNavEntry }) {
  const { t } = useTranslation();
  const dispatcher = useKeyboardActionDispatcher();
  const pathname = usePathname();
  return (
    <SidebarHeaderRow
      variant="compact"
      icon={item.icon}
      label={t(item.label)}
      isActive={item.route !== undefined && pathname.includes(item.route)}
      shortcutKeys={useShortcutKeys(item.shortcut)}
      testID={item.testID}
      onPress={() => {
        // Comes first, so that the caller can act while the old screen is still there.
        onBeforeNavigate?.();
        item.press(dispatcher);
      }}
    />
  );
}
