import type { LiveTimelineEvent } from "./sequencing-gate.ts";
import type { TimelinePage } from "./timeline-page.ts";
import type { TimelineCatchUpCursor } from "./timeline-range.ts";

export type ViewedTimelineStatus = "pending" | "ready" | "error" | "retrying";

/** Keeps the timelines that are on screen complete, as long as a host's client lives. */
export interface ViewedTimelineSync {
  subscribe(listener: () => void): () => void;
  getAgentTimelineStatus(agentId: string): ViewedTimelineStatus;
  getAgentTimelineError(agentId: string): string | null;
  /** What one part of the screen shows; an empty list takes it back. */
  replaceVisibleAgentIds(sourceKey: string, agentIds: readonly string[]): void;
  replaceOpenTabAgentIds(agentIds: readonly string[]): void;
  setActive(active: boolean): void;
  setConnected(connected: boolean): void;
  recoverGap(agentId: string, cursor: TimelineCatchUpCursor): void;
  retryVisibleAgentTimeline(agentId: string): void;
  dispose(): void;
}

/** The same, and everything through which an agent's timeline reaches the store. */
export interface ViewedTimelineOwner extends ViewedTimelineSync {
  applyTimelineResponse(page: TimelinePage): void;
  enqueueStreamEvent(agentId: string, event: LiveTimelineEvent): void;
  /** Folds what is queued for the agent into the store now. */
  flushStreamAgent(agentId: string): void;
}
