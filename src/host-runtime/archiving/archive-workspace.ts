import type { DaemonClient } from "@/client/daemon-client";
import {
  clearWorkspaceArchivePending,
  isWorkspaceArchivePending,
  markWorkspaceArchivePending,
} from "@/replica/directory/workspace-archive-pending";
import { sessionStore } from "@/session/session-store";
import { resolveWorkspaceMapKeyByIdentity, type WorkspacePlace } from "@/session/workspace-identity";
import { getHostRuntimeStore } from "../store/get-host-runtime-store";

type ArchivingClient = Pick<DaemonClient, "archiveWorkspace">;

/** The workspace is out of sight at once, and back if the host refuses. */
export async function archiveWorkspaceOptimistically({
  client,
  workspace: { serverId, workspaceId },
}: {
  client: ArchivingClient;
  workspace: WorkspacePlace;
}): Promise<void> {
  const store = getHostRuntimeStore();
  const workspaces = sessionStore.getState().sessions.get(serverId)?.workspaces;
  const key = resolveWorkspaceMapKeyByIdentity({ workspaces, workspaceId });
  const workspace = key === null ? undefined : workspaces?.get(key);
  try {
    // Pressed twice, the workspace is out of sight already: the first press brings it back.
    if (workspace) {
      // First the mark: what the host says meanwhile must not bring the workspace back.
      markWorkspaceArchivePending({ serverId, workspaceId });
      store.removeWorkspaceSnapshot(serverId, workspaceId);
    }
    const { error } = await client.archiveWorkspace(workspaceId);
    if (error !== null) throw new Error(error);
  } catch (error) {
    // The mark is gone where the host has removed the workspace meanwhile: then only its answer was lost.
    if (workspace && isWorkspaceArchivePending({ serverId, workspaceId })) {
      // First without it, or the workspace would still be left out.
      clearWorkspaceArchivePending({ serverId, workspaceId });
      store.acceptWorkspaceSnapshots(serverId, [workspace]);
    }
    throw error;
  }
}
