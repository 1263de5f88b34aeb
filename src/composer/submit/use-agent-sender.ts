import { useState } from "react";
import { useTranslation } from "react-i18next";
import { HostAwayError, RequestNotSentError } from "@/client/errors";
import { isLookedFor, whenFound } from "@/host-runtime/connection/when-found";
import { nameHost } from "@/host-runtime/hosts/host-names";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import type { ComposerAttachment } from "@/session/composer-attachment";
import { encodeImages } from "@/session/attachments/attachment-store";
import { dispatchComposerAgentMessage, type AgentMessageDispatch } from "@/session/sending/send-message";
import type { MessageClient } from "@/session/sending/settle-message";
import { requireClient } from "@/session/require-client";
import { selectAgentTurnPresentation } from "@/session/session-selectors";
import { sessionStore } from "@/session/session-store";
import { useSettings } from "@/ui/settings/use-settings";
import { useStableEvent } from "@/ui/use-stable-event";
import { createSendInOrder } from "./send-in-order";

interface Message extends Pick<AgentMessageDispatch, "clientMessageId" | "emptied" | "queuedId" | "takeBack"> {
  text: string;
  attachments: readonly ComposerAttachment[];
}

/** Gives what sends a message to an agent: it is in the conversation at once, and the promise settles when its fate is known. */
export function useAgentSender({ serverId, agentId }: { serverId: string; agentId: string }) {
  const { t } = useTranslation();
  const sendBehavior = useSettings((settings) => settings.sendBehavior);
  const [sendInOrder] = useState(() => createSendInOrder(encodeImages));

  return useStableEvent(async ({ attachments, ...message }: Message): Promise<void> => {
    const hostAway = t("composer.errors.hostAway", { host: nameHost(getHostRuntimeStore().getHosts(), serverId) });
    const client = isLookedFor(serverId) ? createClientToCome(serverId) : requireClient(serverId, hostAway);
    const steers = sendBehavior === "steer";
    const { turnId } = selectAgentTurnPresentation(sessionStore.getState().sessions.get(serverId), agentId);
    try {
      await sendInOrder((encodeInTurn) =>
        dispatchComposerAgentMessage({
          client,
          serverId,
          agentId,
          ...message,
          attachments: [...attachments],
          encodeImages: encodeInTurn,
          activeTurnBehavior: steers ? "steer" : "interrupt",
          ...(steers && turnId && { activeTurnId: turnId }),
        }),
      );
    } catch (error) {
      if (error instanceof RequestNotSentError) throw new HostAwayError(serverId, hostAway, { cause: error });
      throw error;
    }
  });
}

/** What is typed right after the start waits for the host, as it does while a known client connects anew. */
function createClientToCome(serverId: string): MessageClient {
  const requireFound = async () => {
    const client = await whenFound(serverId);
    if (!client) throw new RequestNotSentError("The host was not found");
    return client;
  };
  return {
    sendAgentMessage: async (...message) => (await requireFound()).sendAgentMessage(...message),
    cancelAgent: async (agentId) => (await requireFound()).cancelAgent(agentId),
  };
}
