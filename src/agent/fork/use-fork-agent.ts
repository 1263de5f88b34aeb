import { useTranslation } from "react-i18next";
import { toErrorMessage } from "@/base/error-message";
import { useHostFeature } from "@/session/host-features";
import type { ToastApi } from "@/ui/overlays/toast-host";
import { useStableEvent } from "@/ui/use-stable-event";
import type { AssistantForkTarget } from "../messages/assistant-fork-menu";
import { forkAgent, type TurnForkBoundary } from "./fork-agent";

/** Gives what continues the agent's conversation in a new draft. What goes wrong is told there. */
export function useForkAgent({
  serverId,
  agentId,
  toast,
}: {
  serverId: string;
  agentId: string;
  toast: ToastApi | undefined;
}): (target: AssistantForkTarget, boundary?: TurnForkBoundary) => Promise<void> {
  const { t } = useTranslation();
  const isSupported = useHostFeature(serverId, "agentForkContext");
  return useStableEvent(async (target, boundary = {}) => {
    if (!isSupported) return toast?.error(t("message.actions.forkUnavailable"));
    try {
      await forkAgent({ serverId, agentId, target, boundary });
    } catch (error) {
      toast?.error(toErrorMessage(error) || t("message.actions.forkFailed"));
    }
  });
}
