import type { DaemonClient } from "../../client/daemon-client.ts";
import { isEchoOf } from "../message-submissions.ts";
import { sessionStore } from "../session-store.ts";
import { planTimelineOlderFetch, planTimelineTailFetch } from "../timeline/timeline-fetch-plans.ts";
import type { TimelinePage } from "../timeline/timeline-page.ts";
import type { SentMessage } from "./sent-message.ts";

/** The clocks of a host and this device differ by less. */
const CLOCK_DIFFERENCE_MS = 24 * 60 * 60 * 1000;

/** Whether the host's timeline has the message. Goes back from the newest page to where the message could stand. */
export async function isInTimeline(client: DaemonClient, message: SentMessage): Promise<boolean> {
  for (let plan = planTimelineTailFetch(); ;) {
    if (isShownAlready(message)) return true;
    const page = await client.fetchAgentTimeline(message.agentId, plan);
    // By its id alone: a person may well say the same thing twice.
    const isFound = page.entries.some(({ item }) => isEchoOf(item, message.clientMessageId));
    if (isFound || !page.hasOlder || !page.startCursor || reachesBackBefore(page, message)) return isFound;
    plan = planTimelineOlderFetch(page.startCursor);
  }
}

/** Whether nobody has told the agent anything since. */
export async function isLastInTimeline(client: DaemonClient, message: SentMessage): Promise<boolean> {
  for (let plan = planTimelineTailFetch(); ;) {
    const { entries, hasOlder, startCursor } = await client.fetchAgentTimeline(message.agentId, plan);
    const last = entries.findLast(({ item }) => item.type === "user_message");
    if (last || !hasOlder || !startCursor) return last !== undefined && isEchoOf(last.item, message.clientMessageId);
    plan = planTimelineOlderFetch(startCursor);
  }
}

/** The host's echo has taken the place of the message. */
function isShownAlready({ serverId, agentId, clientMessageId }: SentMessage): boolean {
  const session = sessionStore.getState().sessions.get(serverId);
  const submissions = session?.messageSubmissions.get(agentId) ?? [];
  return session !== undefined && !submissions.some((each) => each.clientMessageId === clientMessageId);
}

/** Numbers compare only within one epoch; in another one there is only the time. */
function reachesBackBefore({ epoch, startCursor, entries }: TimelinePage, { sentAfter, sentAt }: SentMessage): boolean {
  if (startCursor && epoch === sentAfter?.epoch) return startCursor.seq <= sentAfter.endSeq + 1;
  return entries.some(({ timestamp }) => Date.parse(timestamp) < sentAt - CLOCK_DIFFERENCE_MS);
}
