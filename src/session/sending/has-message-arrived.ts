import type { DaemonClient } from "../../client/daemon-client.ts";
import { DaemonConnectionError } from "../../client/errors.ts";
import { sessionStore } from "../session-store.ts";
import { planTimelineCatchUpAfter, planTimelineResumeFetch } from "../timeline/timeline-fetch-plans.ts";
import type { TimelineCatchUpCursor } from "../timeline/timeline-range.ts";

/** After a longer absence the person should have their text back, even if the agent may have it too. */
const PATIENCE_MS = 60_000;

interface UnansweredMessage {
  serverId: string;
  agentId: string;
  clientMessageId: string;
  /** What was held of the agent's timeline when the message was sent. */
  sentAfter: TimelineCatchUpCursor | undefined;
}

/**
 * Finds out what became of a message whose answer got lost: the host's timeline tells, as soon as the host can be
 * reached again. Sent once more on suspicion, the agent would get it twice.
 */
export async function hasMessageArrived(message: UnansweredMessage): Promise<boolean> {
  const client = await whenOnline(message.serverId);
  if (!client) return false;
  try {
    return await isInTimeline(client, message);
  } catch (error) {
    const isLostAgain = error instanceof DaemonConnectionError && error.code === "DAEMON_CONNECTION_LOST";
    return isLostAgain && hasMessageArrived(message);
  }
}

/** By its id alone: a person may well say the same thing twice. */
async function isInTimeline(client: DaemonClient, { agentId, clientMessageId, sentAfter }: UnansweredMessage) {
  for (let plan = planTimelineResumeFetch(sentAfter); ;) {
    const { entries, hasNewer, endCursor } = await client.fetchAgentTimeline(agentId, plan);
    const isFound = entries.some(
      ({ item }) => item.type === "user_message" && [item.clientMessageId, item.messageId].includes(clientMessageId),
    );
    if (isFound || !hasNewer || !endCursor) return isFound;
    plan = planTimelineCatchUpAfter(endCursor);
  }
}

/** Nothing when the host was removed, or stays away for too long. */
function whenOnline(serverId: string): Promise<DaemonClient | null | undefined> {
  return new Promise((resolve) => {
    const stop = sessionStore.subscribe(look);
    const timer = setTimeout(end, PATIENCE_MS);
    function end(client?: DaemonClient | null) {
      stop();
      clearTimeout(timer);
      resolve(client);
    }
    function look() {
      const session = sessionStore.getState().sessions.get(serverId);
      if (!session || session.client?.isConnected) end(session?.client);
    }
    look();
  });
}
