import { buildWorkspaceKey } from "@/session/workspace-identity";
import { useWorkspaceLayoutStore } from "@/session/workspace-layout/use-layout-store";
import { usePaneContext, usePaneFocus } from "./pane-context";

/**
 * Whether the panel is to take the keyboard by itself: the person works in it, and has come to it. Where it only stands in
 * the place of one that has gone, it would get the rest of what was being typed there.
 */
export function useTakesKeyboard(): boolean {
  const { serverId, workspaceId, tabId } = usePaneContext();
  const { isInteractive } = usePaneFocus();
  const key = buildWorkspaceKey({ serverId, workspaceId });
  const isUnchosen = useWorkspaceLayoutStore(
    ({ unchosenTabIdsByWorkspace }) => unchosenTabIdsByWorkspace[key]?.includes(tabId) ?? false,
  );
  return isInteractive && !isUnchosen;
}
