/*
 * Reads what the store holds of an agent right now; an unknown session gives no record and no
 * submissions.
 */
import { sessionStore } from "../session-store.ts";
import type { HeldTimeline } from "./live-events.ts";

export function readHeldTimeline(serverId: string, agentId: string): HeldTimeline {
  const session = sessionStore.getState().sessions.get(serverId);
  return {
    record: session?.agentTimelineRecords.get(agentId),
    submissions: session?.messageSubmissions.get(agentId) ?? [],
  };
}
