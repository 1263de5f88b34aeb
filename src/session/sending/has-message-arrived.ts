import type { DaemonClient } from "../../client/daemon-client.ts";
import { DaemonConnectionError } from "../../client/errors.ts";
import { sessionStore } from "../session-store.ts";
import type { UserMessageItem } from "../timeline/stream-item.ts";
import { planTimelineResumeFetch } from "../timeline/timeline-fetch-plans.ts";
import type { TimelineCatchUpCursor } from "../timeline/timeline-range.ts";
import { matchesUserMessage } from "../timeline/user-message-matching.ts";

interface UnansweredMessage {
  serverId: string;
  agentId: string;
  message: UserMessageItem;
  /** What was held of the agent's timeline when the message was sent. */
  sentAfter: TimelineCatchUpCursor | undefined;
}

/**
 * Finds out what became of a message whose answer got lost: the host's timeline tells, as soon as the host can be
 * reached again. Sent once more on suspicion, the agent would get it twice.
 */
export async function hasMessageArrived({
  serverId,
  agentId,
  message,
  sentAfter,
}: UnansweredMessage): Promise<boolean> {
  const client = await whenOnline(serverId);
  if (!client) return false;
  try {
    const { entries } = await client.fetchAgentTimeline(agentId, planTimelineResumeFetch(sentAfter));
    return entries.some(({ item }) => item.type === "user_message" && matchesUserMessage(message, item));
  } catch (error) {
    const isLostAgain = error instanceof DaemonConnectionError && error.code === "DAEMON_CONNECTION_LOST";
    return isLostAgain && hasMessageArrived({ serverId, agentId, message, sentAfter });
  }
}

/** Nothing when the host was removed. */
function whenOnline(serverId: string): Promise<DaemonClient | null | undefined> {
  return new Promise((resolve) => {
    const stop = sessionStore.subscribe(look);
    function look() {
      const session = sessionStore.getState().sessions[serverId];
      if (session && !session.client?.isConnected) return;
      stop();
      resolve(session?.client);
    }
    look();
  });
}
