import { useMutation } from "@tanstack/react-query";
import { toErrorMessage } from "@/base/error-message";
import { useHostRuntimeClient, useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { useFetchQuery } from "@/replica/server-data/use-server-data";
import { useHostFeature } from "@/session/host-features";
import { useSessionStore } from "@/session/use-session-store";
import type { WorkspacePlace } from "@/session/workspace-identity";
import { resolveWorkspaceRecoveryModel, type WorkspaceRecoveryModel } from "./recovery-model";

/** So long the person sees that something has begun, before the host may have finished it. */
const SHOWN_MS = 350;

const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));
const textOf = (error: unknown) => (error === null ? null : toErrorMessage(error));

/** Asks the host whether a workspace can be brought back, and has it do so. */
export function useWorkspaceRecovery({ serverId, workspaceId, enabled }: WorkspacePlace & { enabled: boolean }): {
  state: WorkspaceRecoveryModel;
  restore: () => void;
  retryInspection: () => void;
} {
  const client = useHostRuntimeClient(serverId);
  const isConnected = useHostRuntimeIsConnected(serverId);
  const hasServerInfo = useSessionStore(({ sessions }) => Boolean(sessions.get(serverId)?.serverInfo));
  const supportsRecovery = useHostFeature(serverId, "workspaceRecovery");
  const isAsked = enabled && isConnected && client !== null;
  const inspection = useFetchQuery({
    queryKey: ["workspaceRecovery", serverId, workspaceId],
    dataShape: "value",
    staleTimeMs: 5000,
    retry: false,
    enabled: isAsked && supportsRecovery,
    async queryFn() {
      if (!client) throw new Error("The host client is unavailable.");
      return client.inspectWorkspaceRecovery(workspaceId);
    },
  });
  const restore = useMutation({
    async mutationFn() {
      if (!client || !isConnected) throw new Error("The host disconnected before the workspace could be recovered.");
      await nextFrame();
      await nextFrame();
      await new Promise((resolve) => setTimeout(resolve, SHOWN_MS));
      await client.restoreWorkspace(workspaceId);
    },
  });
  const isRetrying = inspection.isFetching && inspection.data === undefined;
  return {
    state: resolveWorkspaceRecoveryModel({
      isAsked,
      hasServerInfo,
      supportsRecovery,
      inspection: {
        isPending: inspection.isPending || isRetrying,
        error: isRetrying ? null : textOf(inspection.error),
        data: inspection.data,
      },
      restore: { isPending: restore.isPending, error: textOf(restore.error) },
    }),
    restore: () => restore.mutate(),
    retryInspection: () => void inspection.refetch(),
  };
}
