import { DaemonConnectionError } from "@/client/errors";
import { inOneTab } from "@/device/in-one-tab";
import { encodeImages } from "@/session/attachments/attachment-store";
import { catchUpWithOtherTabs } from "@/session/kept-queues";
import { createMessageQueue, sendQueuedComposerMessageNow } from "@/session/queued-messages";
import { dispatchComposerAgentMessage } from "@/session/sending/send-message";
import { isBeingTold, whenAllIsTold } from "@/session/sending/wait-for-host";
import { sessionStore } from "@/session/session-store";
import { hostPorts } from "./host-ports";

/** The queues that are being looked after, and whether their agents have finished once more meanwhile. */
const underWay = new Map<string, boolean>();

/**
 * Sends an agent the next message that waits for it. To be called whenever the agent may have finished. One at a time: it is
 * at work again then, and the next message goes when it has finished.
 */
export async function drainQueuedAgentMessage(serverId: string, agentId: string): Promise<void> {
  const session = sessionStore.getState().sessions.get(serverId);
  if (!session?.queuedMessages.has(agentId) || session.initializingAgents.get(agentId)) return;
  const key = `${serverId}:${agentId}`;
  if (underWay.has(key)) return void underWay.set(key, true);
  do {
    underWay.set(key, false);
    // Each tab has heard that the agent is idle, and each has the same queue.
    await inOneTab(`queue:${key}`, () => sendNext(serverId, agentId)).catch((error: unknown) => {
      // The message stays in its queue, and goes when the host can be reached again.
      if (!(error instanceof DaemonConnectionError)) console.error("[HostRuntime] failed to look after a queue", error);
    });
  } while (underWay.get(key));
  underWay.delete(key);
}

/** The same for all agents of a host: while it was away, or the app was closed, they may have finished. */
export function drainQueuesOfHost(serverId: string): void {
  const queues = sessionStore.getState().sessions.get(serverId)?.queuedMessages;
  for (const agentId of queues?.keys() ?? []) void drainQueuedAgentMessage(serverId, agentId);
}

async function sendNext(serverId: string, agentId: string): Promise<void> {
  const client = sessionStore.getState().sessions.get(serverId)?.client;
  if (!client) return;
  await catchUpWithOtherTabs();
  // Another tab or person may have given it work meanwhile, which this message would interrupt.
  const { agent } = (await client.fetchAgent(agentId)) ?? {};
  if (!agent || agent.archivedAt || agent.activeTurn || agent.status === "running") return;
  if (isBeingTold(sessionStore.getState().sessions.get(serverId), agentId)) {
    // What was written earlier is still on its way, and this would overtake or interrupt it.
    void whenAllIsTold(serverId, agentId).then(() => drainQueuedAgentMessage(serverId, agentId));
    return;
  }
  const queue = createMessageQueue(serverId);
  const [message] = queue.read(agentId);
  if (!message) return;
  const result = await sendQueuedComposerMessageNow({
    agentId,
    messageId: message.id,
    queue,
    submitMessage: (content) => dispatchComposerAgentMessage({ ...content, client, serverId, agentId, encodeImages }),
  });
  // The next tab in turn finds it gone.
  await catchUpWithOtherTabs();
  if (result.status !== "failed") return;
  const { errorMessage } = result;
  console.error("[HostRuntime] failed to drain queued agent message", { serverId, agentId, error: errorMessage });
  hostPorts.showError.whenConnected((show) => show(errorMessage));
}
