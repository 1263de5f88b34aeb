import { useEffect } from "react";
import { useSidebarModel } from "@/sidebar/model/sidebar-model-provider";
import { keyboardShortcutsStore } from "@/ui/keyboard/keyboard-shortcuts-store";

/** Tells the keyboard to which workspaces the numbers of the sidebar lead. */
export function WorkspaceShortcutTargetsSubscriber(): null {
  const { shortcutTargets } = useSidebarModel().shortcutModel;
  useEffect(() => {
    const { setSidebarShortcutWorkspaceTargets } = keyboardShortcutsStore.getState();
    setSidebarShortcutWorkspaceTargets(shortcutTargets);
    return () => setSidebarShortcutWorkspaceTargets([]);
  }, [shortcutTargets]);
  return null;
}
