/*
 * Draws the small parts of a launch item, its icon and its shortcut.
 */
import { Shortcut } from "@/ui/keyboard/shortcut";
import { useShortcutKeys } from "@/ui/shortcuts/use-shortcut-keys";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { TerminalProfileIcon } from "../terminal-profiles/terminal-profile-icon";
import type { WorkspaceTabLaunchItem } from "./launch-catalog";

export function LaunchItemIcon({ item, size }: { item: WorkspaceTabLaunchItem; size: number }) {
  // An item's own icon wins; terminalIconKey counts only without one.
  if (item.icon) return <ThemedIcon icon={item.icon} size={size} color={foregroundMuted} />;
  return <TerminalProfileIcon iconKey={item.terminalIconKey} size={size} />;
}

/** The keys that open the same. */
export function LaunchItemShortcut({ item }: { item: WorkspaceTabLaunchItem }) {
  // The hook must run on every render, so an item without a shortcut passes null.
  return <Shortcut chord={useShortcutKeys(item.shortcutActionId ?? null)} />;
}
