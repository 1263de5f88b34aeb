import type { LiveTimelineEvent } from "./sequencing-gate.ts";
import type { TimelineFetchPlan } from "./timeline-fetch-plans.ts";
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
  /** Something is missing after this place; of a timeline that is not held at all, everything. */
  recoverGap(agentId: string, cursor: TimelineCatchUpCursor | undefined): void;
  retryVisibleAgentTimeline(agentId: string): void;
  dispose(): void;
}

/** The same, and everything through which an agent's timeline reaches the store. */
export interface ViewedTimelineOwner extends ViewedTimelineSync {
  /** Fetches a page and puts it into the timeline, unless this has ended by then. */
  fetchPage(agentId: string, plan: TimelineFetchPlan): Promise<TimelinePage>;
  enqueueStreamEvent(agentId: string, event: LiveTimelineEvent): void;
  /** The host has taken a message. Should the timeline not show it soon, the host is asked what became of it. */
  expectMessage(agentId: string, clientMessageId: string): void;
}
