import type { AgentStreamEvent } from "../../protocol/stream-events.ts";
import type { AgentTimelineEntry, SourceSeqRange } from "../../protocol/timeline-items.ts";
import type { StreamItem } from "./stream-item.ts";
import { hydrateStreamState } from "./stream-reducer.ts";
import type { TimelinePage } from "./timeline-page.ts";

/** One entry of a page, as an event that can be folded. The daemon may have merged several events into it. */
export interface TimelineUnit {
  seq: number;
  seqEnd: number;
  /** Which events those were; never empty. */
  sourceSeqRanges: SourceSeqRange[];
  event: Extract<AgentStreamEvent, { type: "timeline" }>;
  timestamp: Date;
}

function toTimelineUnit(entry: AgentTimelineEntry): TimelineUnit {
  const { provider, item, turnId, timestamp, seqStart, seqEnd, sourceSeqRanges } = entry;
  return {
    seq: seqStart,
    seqEnd,
    sourceSeqRanges: sourceSeqRanges.length > 0 ? sourceSeqRanges : [{ startSeq: seqStart, endSeq: seqEnd }],
    event: { type: "timeline", provider, item, ...(turnId && { turnId }) },
    timestamp: new Date(timestamp),
  };
}

/** What a page brings. An entry belongs to the page in which it begins: the next older page repeats none. */
export function readTimelineUnits({ entries, direction, projection, startCursor, endCursor }: TimelinePage) {
  const owned =
    direction === "before" && projection === "projected" && startCursor && endCursor
      ? entries.filter(({ seqStart }) => seqStart >= startCursor.seq && seqStart <= endCursor.seq)
      : entries;
  return owned.map(toTimelineUnit);
}

/** The units of a page that starts a timeline, as items, each at the place of its last event. */
export function hydrateTimelineUnits(units: readonly TimelineUnit[], epoch: string): StreamItem[] {
  const entries = units.map(({ event, timestamp, seqEnd }) => {
    return { event, timestamp, timelineCursor: { epoch, seq: seqEnd } };
  });
  return hydrateStreamState(entries, { source: "canonical" });
}
