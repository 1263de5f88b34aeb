import type { SessionStore } from "../session-store.ts";
import type { HeldTimeline } from "./live-events.ts";

export function readHeldTimeline(store: SessionStore, serverId: string, agentId: string): HeldTimeline {
  const session = store.getState().sessions.get(serverId);
  return {
    record: session?.agentTimelineRecords.get(agentId),
    submissions: session?.messageSubmissions.get(agentId) ?? [],
  };
}
