import type { AgentTimelineCursor } from "../../protocol/timeline-items.ts";
import type { TimelinePage } from "./timeline-page.ts";
import type { TimelineCatchUpCursor } from "./timeline-range.ts";

/** How many entries of an agent's timeline are asked for at once. */
export const TIMELINE_FETCH_PAGE_SIZE = 40;

/** Which page to ask for: the newest one, or the one right before or after a position. */
export interface TimelineFetchPlan {
  direction: "tail" | "before" | "after";
  cursor?: AgentTimelineCursor;
  limit: number;
  projection: "projected";
  /** The page lies somewhere in the timeline rather than at the edge of what is held. */
  mergeWindow?: true;
}

// Equal plans have their fields in the same order, so that they are also equal as text.
const page = { limit: TIMELINE_FETCH_PAGE_SIZE, projection: "projected" } as const;

export function planTimelineTailFetch(): TimelineFetchPlan {
  return { direction: "tail", ...page };
}

export function planTimelineCatchUpAfter(cursor: AgentTimelineCursor): TimelineFetchPlan {
  return { direction: "after", cursor, ...page };
}

/** Goes on after what is held; with nothing held it takes the newest page. */
export function planTimelineResumeFetch(held: TimelineCatchUpCursor | null | undefined): TimelineFetchPlan {
  // Of a host that counts from 0, an empty timeline ends before the first number that there is.
  const isEmpty = !held || held.endSeq < 0;
  return isEmpty ? planTimelineTailFetch() : planTimelineCatchUpAfter({ epoch: held.epoch, seq: held.endSeq });
}

export function planTimelineOlderFetch(cursor: AgentTimelineCursor): TimelineFetchPlan {
  return { direction: "before", cursor, ...page };
}

/** A page with the prompt in its middle. */
export function planTimelinePromptJump({ epoch, seq }: AgentTimelineCursor): TimelineFetchPlan {
  const cursor = { epoch, seq: seq + Math.floor(TIMELINE_FETCH_PAGE_SIZE / 2) + 1 };
  return { direction: "before", cursor, ...page, mergeWindow: true };
}

/** Whether the page shows the newest end of the timeline as it is now. */
export function isTimelineResumeSnapshotAuthoritative({
  direction,
  hasNewer,
  error,
}: Pick<TimelinePage, "direction" | "hasNewer" | "error">): boolean {
  return !error && (direction === "tail" || (direction === "after" && !hasNewer));
}
