import { createContext, use, useCallback, useEffect, useRef } from "react";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";

const WorkspaceKeyContext = createContext<string | null>(null);
/** Around everything that belongs to one workspace. Its value is the workspace's key. */
export const WorkspaceFocusProvider = WorkspaceKeyContext.Provider;

/**
 * For what lies over the panes of its workspace and takes the keyboard for a while. The pane gets the focus back once all
 * who took it have given it back or gone, unless someone works in another pane by then.
 */
export function useWorkspaceFocusRestoration(): { unfocus: () => void; restore: () => void } {
  const workspaceKey = use(WorkspaceKeyContext);
  const token = useRef<string | null>(null);
  const unfocus = useCallback(() => {
    if (workspaceKey) token.current ??= getWorkspaceLayoutStore().getState().unfocusPane(workspaceKey);
  }, [workspaceKey]);
  const restore = useCallback(() => {
    const held = token.current;
    token.current = null;
    if (workspaceKey && held) getWorkspaceLayoutStore().getState().restorePaneFocus(workspaceKey, held);
  }, [workspaceKey]);
  useEffect(() => restore, [restore]);
  return { unfocus, restore };
}
