import { covers, isSameThing, lastSeqOf, mergeReports, overlaps, type TimelineEntry } from "./timeline-entry.ts";
import { partsOf, type TimelineRange, type TimelineSpan } from "./timeline-range.ts";

export interface MergedEntries {
  entries: TimelineEntry[];
  /** The entries of the page of which nothing was known yet. */
  added: TimelineEntry[];
  /** From this number on the page and what is held contradict each other. */
  conflictSeq?: number;
}

/**
 * Puts a page's entries among those that are held. Of two versions the one stays that covers the other's numbers, and
 * what is held stays the same object where the page has nothing new.
 */
export function mergePageEntries(held: readonly TimelineEntry[], page: readonly TimelineEntry[]): MergedEntries {
  const pageSpan = { first: Infinity, last: 0 };
  for (const entry of page) {
    pageSpan.first = Math.min(pageSpan.first, entry.runs[0]!.startSeq);
    pageSpan.last = Math.max(pageSpan.last, lastSeqOf(entry));
  }
  const goingOn = new Map<string, TimelineEntry[]>();
  for (const entry of page) {
    const id = idOf(entry);
    if (id !== undefined) goingOn.set(id, [...(goingOn.get(id) ?? []), entry]);
  }
  const rest = new Set(page);
  const added = new Set(page);
  let conflictSeq = Infinity;

  const entries = held.flatMap((entry): TimelineEntry[] => {
    const first = entry.runs[0]?.startSeq;
    if (first === undefined) return [entry];
    const id = idOf(entry);
    if (id !== undefined) {
      const version = goingOn.get(id)?.find((each) => isSameThing(entry, each));
      if (!version) return [entry];
      rest.delete(version);
      added.delete(version);
      return [covers(entry, version) ? entry : mergeReports(entry, version)];
    }
    if (lastSeqOf(entry) < pageSpan.first || first > pageSpan.last) return [entry];
    const versions = page.filter((each) => overlaps(each, entry));
    for (const version of versions) added.delete(version);
    if (versions.every((version) => covers(entry, version))) {
      for (const version of versions) rest.delete(version);
      return [entry];
    }
    const [version] = versions;
    if (!version || versions.length > 1 || !covers(version, entry)) {
      conflictSeq = Math.min(conflictSeq, first, version?.runs[0]?.startSeq ?? first);
      return [entry];
    }
    // The page's version takes its place, with what only this device knows of it.
    if (!entry.sent) return [];
    rest.delete(version);
    return [{ ...version, sent: entry.sent }];
  });
  return {
    entries: [...entries, ...rest],
    added: [...added],
    ...(conflictSeq < Infinity && { conflictSeq }),
  };
}

/** The id by which a tool call or a plugin's item goes on over time. Others can have the same. */
function idOf({ item }: TimelineEntry): string | undefined {
  if (item.type === "tool_call") return item.callId;
  return item.type === "plugin" ? item.id : undefined;
}

/**
 * The number by which an entry is sorted among those that are held. An entry that began before a held part gets the
 * first number of that part, which is where it stood when it came live.
 */
export function placeOf({ runs }: TimelineEntry, parts: readonly TimelineSpan[]): number {
  for (const run of runs) {
    const part = parts.find(({ startSeq, endSeq }) => run.startSeq <= endSeq && startSeq <= run.endSeq);
    if (part) return Math.max(run.startSeq, part.startSeq);
  }
  return runs[0]?.startSeq ?? Infinity;
}

/** In the order of the timeline. What has no number comes last. */
export function sortEntries(entries: readonly TimelineEntry[], range: TimelineRange): TimelineEntry[] {
  const parts = partsOf(range);
  return entries
    .map((entry) => ({ entry, place: placeOf(entry, parts) }))
    .toSorted((one, other) => (one.place === other.place ? 0 : one.place - other.place))
    .map(({ entry }) => entry);
}
