/*
 * Asks for an agent's running turn to be cancelled and records the request in the host runtime
 * store until it settles. Host, session and turn are read when the callback runs, so it acts on
 * the state at that moment and not on that of the last render. The boolean comes back at once,
 * while the outcome arrives later as a toast or as nothing.
 */
import { useTranslation } from "react-i18next";
import { toErrorMessage } from "@/base/error-message";
import { DaemonConnectionError } from "@/client/errors";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { isHostRuntimeConnected } from "@/host-runtime/connection/host-runtime-snapshot";
import { cancelComposerAgent } from "@/session/sending/cancel-composer-agent";
import { repeatStop } from "@/session/sending/repeat-stop";
import { findAgent, selectAgentTurnPresentation } from "@/session/session-selectors";
import { sessionStore } from "@/session/session-store";
import { useToast } from "@/ui/overlays/toast";
import { useStableEvent } from "@/ui/use-stable-event";

/** Gives what stops the agent. It answers false when there was nothing to stop, or no way to say so. */
export function useCancelAgent({ serverId, agentId }: { serverId: string; agentId: string }): () => boolean {
  const { t } = useTranslation();
  const toast = useToast();
  return useStableEvent(() => {
    const store = getHostRuntimeStore();
    const host = store.getSnapshot(serverId);
    const session = sessionStore.getState().sessions.get(serverId);
    const agent = findAgent(session, agentId);
    const turn = selectAgentTurnPresentation(session, agentId);
    const cancelling = cancelComposerAgent({
      client: host?.client,
      serverId,
      agentId,
      isAgentRunning: turn.isActive,
      isCancellingAgent: turn.isCancelling,
      isConnected: isHostRuntimeConnected(host),
    });
    if (!cancelling) return false;
    // The id ties the settling in `finally` to this one request, and that step runs after success
    // and failure alike.
    const requestId = store.beginAgentCancellation(serverId, agentId);
    cancelling
      .catch((error: unknown) => {
        // Other errors skip the second attempt and go to the next `catch`, which also shows a
        // failure of `repeatStop`.
        if (!(error instanceof DaemonConnectionError)) throw error;
        toast.error(t("composer.cancel.late"));
        return agent && repeatStop(agent);
      })
      .catch((error: unknown) => toast.error(toErrorMessage(error)))
      .finally(() => store.settleAgentCancellation(serverId, agentId, requestId));
    return true;
  });
}
