import type { AgentTimelineEntry, AgentTimelineItem } from "../../../src/protocol/timeline-items.ts";

/** One thing that was told of an agent, at its place in the timeline. */
export type TimelineRow = Pick<AgentTimelineEntry, "provider" | "item" | "turnId" | "timestamp"> & { seq: number };

type Collapse = AgentTimelineEntry["collapsed"][number];

/**
 * A timeline as a person reads it: the pieces of a text are one entry, and so are all reports of one tool call. An
 * entry stands where its first row stood. A text that something else interrupted goes on in an entry of its own, so
 * that its rows are always one run and pages can be cut between entries.
 */
export class TimelineProjection {
  readonly entries: AgentTimelineEntry[] = [];
  /** Places of the entries that later rows can change. */
  readonly #places = new Map<string, number>();

  add(row: TimelineRow): void {
    const identity = identify(row);
    const place = identity === undefined ? undefined : this.#places.get(identity);
    const last = this.entries.length - 1;
    const continued = this.entries[last];
    if (place !== undefined) {
      const collapse = row.item.type === "tool_call" ? "tool_lifecycle" : "identity";
      this.entries[place] = fold(this.entries[place]!, row, row.item, collapse);
    } else if (continued && isContinuation(continued, row)) {
      const collapse = row.item.type === "reasoning" ? "reasoning_merge" : "assistant_merge";
      this.entries[last] = fold(continued, row, joinTexts(continued.item, row.item), collapse);
    } else {
      this.entries.push(toEntry(row));
    }
    if (identity === undefined) return;
    if (row.item.type === "compaction" && row.item.status === "completed") this.#places.delete(identity);
    else if (place === undefined) this.#places.set(identity, last + 1);
  }
}

/** The row by itself. */
export function toEntry({ seq, ...fields }: TimelineRow): AgentTimelineEntry {
  return { ...fields, seqStart: seq, seqEnd: seq, sourceSeqRanges: [{ startSeq: seq, endSeq: seq }], collapsed: [] };
}

/** Rows with the same identity tell of the same thing. */
function identify({ item, turnId = "" }: TimelineRow): string | undefined {
  if (item.type === "tool_call") return `call ${turnId} ${item.callId}`;
  if (item.type === "plugin") return `plugin ${item.pluginId} ${item.id}`;
  return item.type === "compaction" ? "compaction" : undefined;
}

function isContinuation({ item, turnId, seqEnd }: AgentTimelineEntry, row: TimelineRow): boolean {
  if (seqEnd !== row.seq - 1 || turnId !== row.turnId) return false;
  if (item.type === "reasoning") return row.item.type === "reasoning";
  return (
    item.type === "assistant_message" && row.item.type === "assistant_message" && item.messageId === row.item.messageId
  );
}

function joinTexts(item: AgentTimelineItem, next: AgentTimelineItem): AgentTimelineItem {
  return "text" in item && "text" in next ? { ...next, text: item.text + next.text } : next;
}

function fold(
  entry: AgentTimelineEntry,
  { seq, timestamp }: TimelineRow,
  item: AgentTimelineItem,
  collapse: Collapse,
): AgentTimelineEntry {
  const { sourceSeqRanges: ranges, collapsed } = entry;
  const run = ranges.at(-1)!;
  const isNext = run.endSeq === seq - 1;
  return {
    ...entry,
    item,
    timestamp,
    seqEnd: seq,
    sourceSeqRanges: isNext
      ? [...ranges.slice(0, -1), { startSeq: run.startSeq, endSeq: seq }]
      : [...ranges, { startSeq: seq, endSeq: seq }],
    collapsed: collapsed.includes(collapse) ? collapsed : [...collapsed, collapse],
  };
}
