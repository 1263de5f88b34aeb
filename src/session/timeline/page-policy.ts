import type { TimelinePage } from "./timeline-page.ts";
import type { TimelineRange } from "./timeline-range.ts";

export interface PageSetting {
  payload: TimelinePage;
  /** What is held of the timeline, as far as the daemon stands for it. */
  currentCursor: TimelineRange | undefined;
  /** The agent's timeline is being opened, and someone waits for it. */
  isInitializing: boolean;
  hasActiveInitDeferred: boolean;
}

export type PagePolicy =
  /** The page has nothing new. */
  | { type: "discard" }
  /** With continuity, what is newer than the page stays. */
  | { type: "replace"; preserveContinuity: boolean; catchUpAfter?: number }
  /** The page has something that is missing. */
  | { type: "merge" };

/** What a page does to the timeline that is held. */
export function derivePagePolicy({
  payload,
  currentCursor: held,
  isInitializing,
  hasActiveInitDeferred,
}: PageSetting): PagePolicy {
  const { direction, epoch, reset, startCursor, endCursor, window } = payload;
  const isFirst = direction === "tail" && isInitializing && hasActiveInitDeferred;
  const resumed = direction === "tail" && !reset && !isFirst ? held : undefined;
  if (resumed?.epoch === epoch && window.maxSeq === resumed.endSeq) return { type: "discard" };
  if (payload.mergeWindow) return { type: "merge" };
  if (reset) return { type: "replace", preserveContinuity: held?.epoch === epoch };
  if (isFirst) return { type: "replace", preserveContinuity: true, ...(endCursor && { catchUpAfter: endCursor.seq }) };
  if (!held && direction !== "before") return { type: "replace", preserveContinuity: true };
  if (!resumed) return { type: "merge" };
  // The daemon's timeline is another one, or has become shorter.
  if (resumed.epoch !== epoch || window.maxSeq < resumed.endSeq) return { type: "replace", preserveContinuity: false };
  const isApart = !startCursor || startCursor.seq > resumed.endSeq + 1;
  return isApart ? { type: "replace", preserveContinuity: true } : { type: "merge" };
}
