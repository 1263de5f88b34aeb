import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";

/** How panes ask for the focus when someone works in them. */
export function createPaneFocusRequests(workspaceKey: string) {
  let isHeld = false;
  return {
    request: (paneId: string): void => {
      if (!isHeld) getWorkspaceLayoutStore().getState().focusPane(workspaceKey, paneId);
    },
    /**
     * For a tab that is moved by key: it takes the page's focus along, and the pane that it leaves would answer that by
     * asking for the focus itself.
     */
    holdForAFrame: (): void => {
      isHeld = true;
      requestAnimationFrame(() => (isHeld = false));
    },
  };
}
export type PaneFocusRequests = ReturnType<typeof createPaneFocusRequests>;
