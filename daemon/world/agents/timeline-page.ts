import type { AgentTimelineEntry } from "../../../src/protocol/timeline-items.ts";

export type PageDirection = "tail" | "before" | "after";

/** A stretch of a timeline, and the entries that belong to it. */
export interface TimelineStretch {
  /** The first and last row that a client holds with this page. Nothing when the page is empty. */
  start: number | undefined;
  end: number | undefined;
  entries: readonly AgentTimelineEntry[];
  hasOlder: boolean;
  hasNewer: boolean;
}

const empty = { start: undefined, end: undefined, entries: [] };

/**
 * Going back, an entry belongs to the page in which it began, so that no two pages share one. Going on, every entry
 * with news comes along, whole.
 */
export function selectPage(
  entries: readonly AgentTimelineEntry[],
  direction: PageDirection,
  cursor: number,
  limit = Infinity,
): TimelineStretch {
  const newest = entries.reduce((seq, { seqEnd }) => Math.max(seq, seqEnd), 0);
  if (direction === "after") return selectNews(entries, cursor, limit, newest);
  const isTail = direction === "tail";
  const older = isTail ? entries : entries.filter(({ seqStart }) => seqStart < cursor);
  const page = older.slice(Math.max(0, older.length - limit));
  const start = page[0]?.seqStart;
  if (start === undefined) return { ...empty, hasOlder: older.length > 0, hasNewer: newest > 0 };
  // A cursor that points into a text, as a jump's can, takes the whole text.
  const end = isTail ? newest : endOfRun(entries, Math.min(cursor - 1, newest));
  return { start, end, entries: page, hasOlder: start > 1, hasNewer: end < newest };
}

function selectNews(
  entries: readonly AgentTimelineEntry[],
  cursor: number,
  limit: number,
  newest: number,
): TimelineStretch {
  const news = entries
    .flatMap((entry) => {
      const run = entry.sourceSeqRanges.find(({ endSeq }) => endSeq > cursor);
      return run ? [{ entry, first: Math.max(run.startSeq, cursor + 1) }] : [];
    })
    .toSorted((one, other) => one.first - other.first);
  const page = news.slice(0, limit).map(({ entry }) => entry);
  const hasOlder = cursor > 0;
  if (page.length === 0) return { ...empty, hasOlder, hasNewer: news.length > 0 };
  const next = news[limit]?.first;
  return {
    start: cursor + 1,
    end: next === undefined ? newest : next - 1,
    entries: page.toSorted((one, other) => one.seqStart - other.seqStart),
    hasOlder,
    hasNewer: next !== undefined,
  };
}

function endOfRun(entries: readonly AgentTimelineEntry[], seq: number): number {
  for (const { sourceSeqRanges } of entries) {
    for (const { startSeq, endSeq } of sourceSeqRanges) if (startSeq <= seq && seq <= endSeq) return endSeq;
  }
  return seq;
}
