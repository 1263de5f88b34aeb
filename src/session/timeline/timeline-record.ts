import type { TimelineEntry } from "./timeline-entry.ts";
import type { TimelineRange } from "./timeline-range.ts";

/**
 * What the daemon has told of an agent, each thing once and in its order. The lists that screens show follow from it.
 * Never changed in place.
 */
export interface TimelineRecord {
  range: TimelineRange;
  /** All that is settled. */
  entries: readonly TimelineEntry[];
  /** The text at the end while it grows, so that a streamed word touches nothing else. */
  open: TimelineEntry | null;
}
