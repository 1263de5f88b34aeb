/** An unbroken part of an agent's timeline, by its sequence numbers, both ends included. */
export interface TimelineSpan {
  startSeq: number;
  endSeq: number;
}

interface TimelinePart extends TimelineSpan {
  /** Whether the daemon had entries before this part when it was fetched. */
  hasOlder?: boolean;
}

/**
 * What the app holds of an agent's timeline. The next live event is expected right after `endSeq`. For an empty
 * timeline `startSeq` is the number that comes first, and `endSeq` the one before it.
 */
export interface TimelineRange extends TimelineSpan {
  /** Sequence numbers compare only within one epoch of the timeline. */
  epoch: string;
  /** Earlier parts, apart from the main one and in ascending order; never an empty list. */
  retainedRanges?: TimelinePart[];
}

/** The last entry that is held: fetching goes on after it. */
export interface TimelineCatchUpCursor {
  epoch: string;
  endSeq: number;
}

/** All parts in ascending order, the main one last. */
export function partsOf({ startSeq, endSeq, retainedRanges = [] }: TimelineRange): TimelinePart[] {
  return [...retainedRanges, { startSeq, endSeq }];
}

/** Whether the span overlaps a part that is held, or goes on right before or after one. */
export function touchesRange(range: TimelineRange, { startSeq, endSeq }: TimelineSpan): boolean {
  return partsOf(range).some((part) => startSeq <= part.endSeq + 1 && part.startSeq <= endSeq + 1);
}

/** The range with a further part. Parts that touch become one; the newest is the main one. */
export function mergeTimelineCoverage(range: TimelineRange, added: TimelinePart): TimelineRange {
  const merged: TimelinePart[] = [];
  const parts = [...partsOf(range), added].toSorted(
    (one, other) => one.startSeq - other.startSeq || one.endSeq - other.endSeq,
  );
  for (const part of parts) {
    const last = merged.at(-1);
    if (last && part.startSeq <= last.endSeq + 1) last.endSeq = Math.max(last.endSeq, part.endSeq);
    else merged.push({ ...part });
  }
  const { startSeq, endSeq } = merged.pop()!;
  return { epoch: range.epoch, startSeq, endSeq, ...(merged.length > 0 && { retainedRanges: merged }) };
}
