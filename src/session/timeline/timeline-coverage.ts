import type { TimelineRange, TimelineSpan } from "./timeline-range.ts";

/** The range with a further span. Spans that touch become one, and the one that holds the newest end is the main one. */
export function mergeTimelineCoverage(
  range: TimelineRange,
  added: TimelineSpan & { hasOlder: boolean },
): TimelineRange {
  const { epoch, startSeq, endSeq, retainedRanges = [] } = range;
  const spans = [{ startSeq, endSeq }, ...retainedRanges, added].toSorted(
    (one, other) => one.startSeq - other.startSeq || one.endSeq - other.endSeq,
  );
  const merged: typeof retainedRanges = [];
  for (const span of spans) {
    const last = merged.at(-1);
    if (last && span.startSeq <= last.endSeq + 1) last.endSeq = Math.max(last.endSeq, span.endSeq);
    else merged.push({ ...span });
  }
  const main = merged.find((span) => span.startSeq <= endSeq && endSeq <= span.endSeq);
  if (!main) return range;
  const others = merged.filter((span) => span !== main);
  return {
    epoch,
    startSeq: main.startSeq,
    endSeq: main.endSeq,
    ...(others.length > 0 && { retainedRanges: others }),
  };
}

/** What is wanted beyond the parts that are held, in ascending order. */
export function findMissingSpans(held: readonly TimelineSpan[], wanted: TimelineSpan): TimelineSpan[] {
  const missing: TimelineSpan[] = [];
  let next = wanted.startSeq;
  for (const { startSeq, endSeq } of held.toSorted((one, other) => one.startSeq - other.startSeq)) {
    if (next < startSeq && next <= wanted.endSeq) {
      missing.push({ startSeq: next, endSeq: Math.min(startSeq - 1, wanted.endSeq) });
    }
    next = Math.max(next, endSeq + 1);
  }
  if (next <= wanted.endSeq) missing.push({ startSeq: next, endSeq: wanted.endSeq });
  return missing;
}
