import type { DaemonClient } from "@/client/daemon-client";
import { DaemonConnectionError } from "@/client/errors";
import { inOneTab } from "@/device/in-one-tab";
import { encodeImages } from "@/session/attachments/attachment-store";
import { catchUpWithOtherTabs } from "@/session/kept-queues";
import { createMessageQueue, sendQueuedComposerMessageNow, type QueuedDispatch } from "@/session/queued-messages";
import { dispatchComposerAgentMessage } from "@/session/sending/send-message";
import { sessionStore } from "@/session/session-store";
import type { HostPorts } from "../session/host-ports";

export type MessageSender = (
  message: QueuedDispatch & { client: DaemonClient; serverId: string; agentId: string },
) => Promise<unknown>;

const sendMessage: MessageSender = (message) => dispatchComposerAgentMessage({ ...message, encodeImages });

/**
 * Gives what sends an agent the next message that waits for it. One at a time: the agent is at work again then, and the
 * next message goes when it has finished.
 */
export function createQueueDrain({ showError }: Pick<HostPorts, "showError">, send: MessageSender = sendMessage) {
  /** The queues that are being looked after, and whether their agents have finished once more meanwhile. */
  const underWay = new Map<string, boolean>();

  return async function drainQueuedAgentMessage(serverId: string, agentId: string): Promise<void> {
    const session = sessionStore.getState().sessions.get(serverId);
    if (!session?.queuedMessages.has(agentId) || session.initializingAgents.get(agentId)) return;
    const key = `${serverId}:${agentId}`;
    if (underWay.has(key)) return void underWay.set(key, true);
    do {
      underWay.set(key, false);
      // Each tab has heard that the agent is idle, and each has the same queue.
      await inOneTab(`queue:${key}`, () => sendNext(serverId, agentId)).catch((error: unknown) => {
        // It stays where it is, and goes when the host can be reached again.
        if (!(error instanceof DaemonConnectionError))
          console.error("[HostRuntime] failed to look after a queue", error);
      });
    } while (underWay.get(key));
    underWay.delete(key);
  };

  async function sendNext(serverId: string, agentId: string): Promise<void> {
    const client = sessionStore.getState().sessions.get(serverId)?.client;
    if (!client) return;
    await catchUpWithOtherTabs();
    // Another tab or somebody else may have given it work meanwhile, which this message would interrupt.
    const { agent } = (await client.fetchAgent(agentId)) ?? {};
    if (!agent || agent.archivedAt || agent.activeTurn || agent.status === "running") return;
    const queue = createMessageQueue(serverId);
    const [message] = queue.read(agentId);
    if (!message) return;
    const result = await sendQueuedComposerMessageNow({
      agentId,
      messageId: message.id,
      queue,
      submitMessage: (content) => send({ ...content, client, serverId, agentId }),
    });
    // The next tab in turn finds it gone.
    await catchUpWithOtherTabs();
    if (result.status !== "failed") return;
    const { errorMessage } = result;
    console.error("[HostRuntime] failed to drain queued agent message", { serverId, agentId, error: errorMessage });
    showError.whenConnected((show) => show(errorMessage));
  }
}
