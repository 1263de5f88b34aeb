import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useRef } from "react";
import { hostPorts } from "@/host-runtime/session/host-ports";
import { i18n } from "@/i18n/i18n";
import type { AgentSnapshotPayload, RecentProviderSessionDescriptor } from "@/protocol/agent-records";
import { requireClient } from "@/session/require-client";
import { buildSessionKey } from "./session-lists";
import { resolveImportTarget } from "./session-places";
import { sessionListsKey } from "./use-session-lists";

export interface ImportOutcome {
  onClose: () => void;
  /** The session has gone into the workspace that the sheet was opened for. */
  onImportedAgent?: ((agentId: string) => void) | undefined;
  /** The session has gone into another workspace. */
  onImported?: ((agent: AgentSnapshotPayload) => void) | undefined;
}

interface Options extends ImportOutcome {
  serverId: string;
  cwd: string | undefined;
  workspaceId: string | undefined;
  isScopedListing: boolean;
}

/** Turns a session into an agent of the host, one at a time. */
export function useImportStep({ serverId, cwd, workspaceId, isScopedListing, ...outcome }: Options) {
  const queryClient = useQueryClient();
  // Two quick presses come before the rows know that they are disabled.
  const isRunning = useRef(false);
  const { mutate, isPending, isError, variables } = useMutation({
    async mutationFn(session: RecentProviderSessionDescriptor) {
      const client = requireClient(serverId, i18n.t("workspace.terminal.hostDisconnected"));
      if (!session.cwd) throw new Error("Session is missing a working directory");
      const { providerId, providerHandleId, cwd: entryCwd } = session;
      const target = resolveImportTarget({ entryCwd, workspaceCwd: cwd, workspaceId, isScopedListing });
      const agent = await client.importAgent({
        providerId,
        providerHandleId,
        cwd: entryCwd,
        ...(target.workspaceId && { workspaceId: target.workspaceId }),
      });
      return { agent, isElsewhere: target.crossWorkspace };
    },
    onSuccess({ agent, isElsewhere }) {
      outcome.onClose();
      if (isElsewhere) outcome.onImported?.(agent);
      else outcome.onImportedAgent?.(agent.id);
      // Every scope of the host may list the session, and importing it again would make a second agent.
      void queryClient.invalidateQueries({ queryKey: sessionListsKey(serverId), refetchType: "none" });
    },
    onError() {
      // The sheet says it too, but far above the row that was pressed.
      hostPorts.showError.current?.(i18n.t("importSession.status.failedImport"));
    },
    onSettled() {
      isRunning.current = false;
    },
  });
  return {
    importSession: (session: RecentProviderSessionDescriptor) => {
      if (isRunning.current) return;
      isRunning.current = true;
      mutate(session);
    },
    importingKey: isPending ? buildSessionKey(variables) : null,
    hasFailed: isError,
  };
}
