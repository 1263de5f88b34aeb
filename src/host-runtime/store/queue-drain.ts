import type { DaemonClient } from "@/client/daemon-client";
import { encodeImages } from "@/session/attachments/attachment-store";
import { createMessageQueue, sendQueuedComposerMessageNow } from "@/session/queued-messages";
import { dispatchComposerAgentMessage } from "@/session/sending/send-message";
import type { QueuedComposerMessage } from "@/session/session-state";
import { sessionStore } from "@/session/session-store";

export type MessageSender = (
  message: Pick<QueuedComposerMessage, "text" | "attachments"> & {
    client: DaemonClient;
    serverId: string;
    agentId: string;
  },
) => Promise<unknown>;

const sendMessage: MessageSender = (message) => dispatchComposerAgentMessage({ ...message, encodeImages });

/**
 * Gives what sends an agent the next message that waits for it. One at a time: the agent is at work again then, and the
 * next message goes when it has finished.
 */
export function createQueueDrain(send: MessageSender = sendMessage) {
  const underWay = new Set<string>();

  return async function drainQueuedAgentMessage(serverId: string, agentId: string): Promise<void> {
    const session = sessionStore.getState().sessions.get(serverId);
    const client = session?.client;
    const message = session?.queuedMessages.get(agentId)?.[0];
    const key = `${serverId}:${agentId}`;
    if (!client || !message || session.initializingAgents.get(agentId) || underWay.has(key)) return;
    underWay.add(key);
    const result = await sendQueuedComposerMessageNow({
      agentId,
      messageId: message.id,
      queue: createMessageQueue(serverId),
      submitMessage: (content) => send({ ...content, client, serverId, agentId }),
    });
    underWay.delete(key);
    if (result.status === "failed") {
      const { errorMessage: error } = result;
      console.error("[HostRuntime] failed to drain queued agent message", { serverId, agentId, error });
    }
  };
}
