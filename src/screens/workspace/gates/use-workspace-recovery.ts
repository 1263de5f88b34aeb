/*
 * Folds two host calls for one workspace, an inspection query and a restore mutation, into the
 * single model that the screen draws. The query depends on the caller's flag and on the host's
 * support for recovery, while the restore runs only when the returned function is called.
 * Connection and server info go into the model beside the progress and errors of both calls.
 */
import { useMutation } from "@tanstack/react-query";
import { toErrorMessage } from "@/base/error-message";
import { HostAwayError } from "@/client/errors";
import { useHostQuery } from "@/host-runtime/use-host-query";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { useHostFeature } from "@/session/host-features";
import { requireClient } from "@/session/require-client";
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
  const isConnected = useHostRuntimeIsConnected(serverId);
  const hasServerInfo = useSessionStore(({ sessions }) => Boolean(sessions.get(serverId)?.serverInfo));
  const supportsRecovery = useHostFeature(serverId, "workspaceRecovery");
  const isAsked = enabled && isConnected;
  const inspection = useHostQuery(serverId, {
    queryKey: ["workspaceRecovery", serverId, workspaceId],
    dataShape: "value",
    staleTimeMs: 5000,
    retry: false,
    enabled: enabled && supportsRecovery,
    queryFn: async () => requireClient(serverId).inspectWorkspaceRecovery(workspaceId),
  });
  const restore = useMutation({
    async mutationFn() {
      const away = "The host disconnected before the workspace could be recovered.";
      const client = requireClient(serverId, away);
      // The connection is the one seen by the render that made this function. Having a client is
      // not enough: without a connection the restore fails here, before any waiting.
      if (!isConnected) throw new HostAwayError(serverId, away);
      // The mutation is already pending here, so two frames let that state be painted before the
      // 350 ms begin. Only then is the host asked.
      await nextFrame();
      await nextFrame();
      await new Promise((resolve) => setTimeout(resolve, SHOWN_MS));
      await client.restoreWorkspace(workspaceId);
    },
  });
  // A fetch with no data in hand counts as pending and hides any error, so a retry after a failed
  // check looks like a check under way. With earlier data, a refetch changes neither.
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
