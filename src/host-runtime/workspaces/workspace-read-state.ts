import { i18n } from "@/i18n/i18n";
import { useWorkspaceFields } from "@/replica/workspace/use-workspaces";
import { useHostFeature } from "@/session/host-features";
import { requireClient } from "@/session/require-client";
import { buildWorkspaceTabPersistenceKey, type WorkspacePlace } from "@/session/workspace-identity";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";

const askedClient = (serverId: string) => requireClient(serverId, i18n.t("workspace.terminal.hostDisconnected"));

/** Whether a workspace can be marked as read or as unread. The host's own word on it counts, not the group it is in. */
export function useWorkspaceReadState({ serverId, workspaceId }: WorkspacePlace) {
  const status = useWorkspaceFields(serverId, workspaceId, (workspace) => workspace.status);
  const knowsUnread = useHostFeature(serverId, "workspaceMarkUnread");
  return {
    hasClearableAttention: status === "attention" || status === "failed",
    canMarkUnread: status === "done" && knowsUnread,
  };
}

export async function markWorkspaceRead({ serverId, workspaceId }: WorkspacePlace): Promise<void> {
  await askedClient(serverId).clearWorkspaceAttention(workspaceId);
}

/** Takes the focus off the workspace's pane: an agent that the person looks at would count as read again at once. */
export async function markWorkspaceUnread(workspace: WorkspacePlace): Promise<void> {
  const client = askedClient(workspace.serverId);
  const key = buildWorkspaceTabPersistenceKey(workspace) ?? "";
  const { layoutByWorkspace, unfocusPane, restorePaneFocus } = getWorkspaceLayoutStore().getState();
  const token = layoutByWorkspace[key]?.focusedPaneId ? unfocusPane(key) : null;
  try {
    await client.markWorkspaceUnread(workspace.workspaceId);
  } catch (error) {
    if (token !== null) restorePaneFocus(key, token);
    throw error;
  }
}
