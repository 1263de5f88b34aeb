import { fuzzyPolicyForToken, matchRanges, scoreMatch, tokenizeQuery, type MatchRange } from "@/base/fuzzy-match";

/** Where each word of the query matches the text: in order, and with no two that touch. */
export function findHighlightRanges(query: string, text: string): MatchRange[] {
  const ranges = tokenizeQuery(query).flatMap((token) => {
    const score = scoreMatch(token, text, { subsequence: true, fuzzy: fuzzyPolicyForToken(token) });
    return score ? matchRanges(token, text, score) : [];
  });
  const merged: MatchRange[] = [];
  for (const { start, length } of ranges.toSorted((one, other) => one.start - other.start)) {
    const last = merged.at(-1);
    if (last && start <= last.start + last.length) last.length = Math.max(last.length, start + length - last.start);
    else merged.push({ start, length });
  }
  return merged;
}

/** A piece of a text; `start` is its place there. */
export interface HighlightSegment {
  start: number;
  text: string;
  marked: boolean;
}

/** Cuts the text at the ranges, which stand in order. Joined again, the pieces are the whole text, whatever the ranges. */
export function toHighlightSegments(text: string, ranges: readonly MatchRange[]): HighlightSegment[] {
  const segments: HighlightSegment[] = [];
  let cursor = 0;
  const takeUntil = (end: number, marked: boolean) => {
    if (end <= cursor) return;
    segments.push({ start: cursor, text: text.slice(cursor, end), marked });
    cursor = end;
  };
  for (const range of ranges) {
    const start = Math.max(range.start, cursor);
    const end = Math.min(start + range.length, text.length);
    if (end <= start) continue;
    takeUntil(start, false);
    takeUntil(end, true);
  }
  takeUntil(text.length, false);
  return segments;
}
