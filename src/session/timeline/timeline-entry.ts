import type { AgentTimelineEntry, AgentTimelineItem, SourceSeqRange } from "../../protocol/timeline-items.ts";
import { parseTime } from "../parse-time.ts";
import type { UserMessageItem } from "./stream-item.ts";
import { mergeToolCallReports } from "./tool-calls.ts";

/** One thing that the daemon told of an agent, and under which numbers it did so. Never changed in place. */
export interface TimelineEntry {
  provider: string;
  item: AgentTimelineItem;
  turnId?: string;
  /** When the latest of it was told. */
  timestamp: Date;
  /** In ascending order. Empty: it came without a number, and stands in until a page tells what really is there. */
  runs: readonly SourceSeqRange[];
  /** Names an entry without a number, and stays the same while its text grows. */
  localId?: string;
  /** Whether a streaming text is known to be more than blanks, so that it need not all be read again with each word. */
  hasWords?: boolean;
  /** A prompt as it was sent from here: only the sender knows its images and files. */
  sent?: UserMessageItem;
}

/** The number of the latest that is known of the entry. */
export function lastSeqOf({ runs }: TimelineEntry): number {
  return runs.at(-1)?.endSeq ?? 0;
}

export function readPageEntry(entry: Omit<AgentTimelineEntry, "collapsed">): TimelineEntry {
  const { provider, item, turnId, timestamp, seqStart, seqEnd, sourceSeqRanges } = entry;
  return {
    provider,
    item: withoutCarriageReturns(item),
    ...(turnId && { turnId }),
    // A time that can't be read must not keep the conversation from being drawn or stored.
    timestamp: parseTime(timestamp) ?? new Date(0),
    // Some hosts list a text's numbers one by one.
    runs: sourceSeqRanges.length > 0 ? joinRuns([], sourceSeqRanges) : [{ startSeq: seqStart, endSeq: seqEnd }],
  };
}

export function withoutCarriageReturns(item: AgentTimelineItem): AgentTimelineItem {
  return "text" in item && item.text.includes("\r") ? { ...item, text: item.text.replaceAll("\r", "") } : item;
}

/** Whether `next` is the next piece of the text that `entry` holds: no other number lies between them. */
export function isNextPiece(entry: TimelineEntry | null | undefined, next: TimelineEntry): boolean {
  if (!entry || entry.turnId !== next.turnId) return false;
  const isAdjacent = next.runs[0] ? lastSeqOf(entry) === next.runs[0].startSeq - 1 : entry.runs.length === 0;
  if (!isAdjacent) return false;
  if (next.item.type === "reasoning") return entry.item.type === "reasoning";
  if (next.item.type !== "assistant_message" || entry.item.type !== "assistant_message") return false;
  return !next.item.messageId || next.item.messageId === entry.item.messageId;
}

export function joinPieces(entry: TimelineEntry, next: TimelineEntry): TimelineEntry {
  const { item: held } = entry;
  const item = "text" in held && "text" in next.item ? { ...held, text: held.text + next.item.text } : held;
  const hasWords = !isBlankText(entry) || !isBlankText(next);
  return { ...entry, item, hasWords, timestamp: next.timestamp, runs: joinRuns(entry.runs, next.runs) };
}

export function isBlankText({ item, hasWords }: TimelineEntry): boolean {
  return "text" in item && !hasWords && !item.text.trim();
}

/** Whether both are reports of one thing that goes on over time: a tool call, or an item of a plugin. */
export function isSameThing(one: TimelineEntry, other: TimelineEntry): boolean {
  const [item, told] = [one.item, other.item];
  if (item.type === "tool_call" && told.type === "tool_call")
    return item.callId === told.callId && one.turnId === other.turnId;
  return item.type === "plugin" && told.type === "plugin" && item.id === told.id && item.pluginId === told.pluginId;
}

/** What two reports of one thing tell together. The one with the later number has the last word. */
export function mergeReports(one: TimelineEntry, other: TimelineEntry): TimelineEntry {
  const [earlier, later] = lastSeqOf(one) <= lastSeqOf(other) ? [one, other] : [other, one];
  const first = (one.runs[0]?.startSeq ?? Infinity) <= (other.runs[0]?.startSeq ?? Infinity) ? one : other;
  return {
    ...first,
    item: mergeItems(earlier.item, later.item),
    timestamp: later.timestamp,
    runs: joinRuns(one.runs, other.runs),
  };
}

function mergeItems(earlier: AgentTimelineItem, later: AgentTimelineItem): AgentTimelineItem {
  const isToolCall = earlier.type === "tool_call" && later.type === "tool_call";
  return isToolCall ? mergeToolCallReports(earlier, later) : later;
}

/** Whether every number of `other` is one of `entry`'s too. */
export function covers({ runs }: TimelineEntry, other: TimelineEntry): boolean {
  return other.runs.every(({ startSeq, endSeq }) =>
    runs.some((run) => run.startSeq <= startSeq && endSeq <= run.endSeq),
  );
}

export function overlaps({ runs }: TimelineEntry, other: TimelineEntry): boolean {
  return other.runs.some(({ startSeq, endSeq }) =>
    runs.some((run) => run.startSeq <= endSeq && startSeq <= run.endSeq),
  );
}

/** In ascending order, and as few as possible: some hosts list numbers one by one. */
export function joinRuns(one: readonly SourceSeqRange[], other: readonly SourceSeqRange[]): readonly SourceSeqRange[] {
  const last = one.at(-1);
  const [next] = other;
  // By far the most frequent: the next number of a text that streams.
  if (last && next && other.length === 1 && next.startSeq === last.endSeq + 1)
    return [...one.slice(0, -1), { startSeq: last.startSeq, endSeq: next.endSeq }];
  const joined: SourceSeqRange[] = [];
  for (const run of [...one, ...other].toSorted((a, b) => a.startSeq - b.startSeq)) {
    const before = joined.at(-1);
    if (before && run.startSeq <= before.endSeq + 1) before.endSeq = Math.max(before.endSeq, run.endSeq);
    else joined.push({ ...run });
  }
  return joined;
}
