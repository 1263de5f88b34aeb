import type { AgentTimelineEntry, AgentTimelineItem } from "../../../src/protocol/timeline-items.ts";

/** One thing that was told of an agent. It stands for the numbers after those of the row before, up to its own. */
export type TimelineRow = Pick<AgentTimelineEntry, "provider" | "item" | "turnId" | "timestamp"> & { seq: number };

/** A timeline without the seams of its telling. */
export class TimelineProjection {
  /** All that was told, in its order. The pieces of a text are one row. */
  readonly rows: AgentTimelineEntry[] = [];
  /**
   * As a person reads it: all reports of one tool call are one entry too, which stands where the first of them stood. A
   * text that something else interrupted goes on in an entry of its own, so that its numbers are always one run and
   * pages can be cut between entries.
   */
  readonly entries: AgentTimelineEntry[] = [];
  /** Places of the entries that later rows can change. */
  readonly #places = new Map<string, number>();

  add({ seq, ...row }: TimelineRow): void {
    const before = this.rows.at(-1);
    const text = before && joinTexts(before, row);
    if (text) {
      const joined = toEntry({ ...row, item: text }, before.seqStart, seq);
      this.rows[this.rows.length - 1] = joined;
      this.entries[this.entries.length - 1] = joined;
      return;
    }
    const entry = toEntry(row, (before?.seqEnd ?? 0) + 1, seq);
    this.rows.push(entry);
    const identity = identify(row);
    const place = identity === undefined ? undefined : this.#places.get(identity);
    if (place === undefined) this.entries.push(entry);
    else this.entries[place] = fold(this.entries[place]!, entry);
    if (identity === undefined) return;
    if (row.item.type === "compaction" && row.item.status === "completed") this.#places.delete(identity);
    else if (place === undefined) this.#places.set(identity, this.entries.length - 1);
  }
}

type Fields = Omit<TimelineRow, "seq">;

function toEntry(row: Fields, seqStart: number, seqEnd: number): AgentTimelineEntry {
  const collapse = row.item.type === "reasoning" ? "reasoning_merge" : "assistant_merge";
  return {
    ...row,
    seqStart,
    seqEnd,
    sourceSeqRanges: [{ startSeq: seqStart, endSeq: seqEnd }],
    collapsed: seqStart === seqEnd ? [] : [collapse],
  };
}

/** Nothing when the next row is not the next piece of the same text. */
function joinTexts(row: Fields, { item: next, turnId }: Fields): AgentTimelineItem | undefined {
  const { item } = row;
  if (row.turnId !== turnId) return undefined;
  if (item.type === "reasoning" && next.type === "reasoning") return { ...item, text: item.text + next.text };
  if (item.type !== "assistant_message" || next.type !== "assistant_message") return undefined;
  return item.messageId === next.messageId ? { ...item, text: item.text + next.text } : undefined;
}

/** Rows with the same identity tell of the same thing. */
function identify({ item, turnId = "" }: Fields): string | undefined {
  if (item.type === "tool_call") return `call ${turnId} ${item.callId}`;
  if (item.type === "plugin") return `plugin ${item.pluginId} ${item.id}`;
  return item.type === "compaction" ? "compaction" : undefined;
}

function fold(entry: AgentTimelineEntry, { item, timestamp, seqEnd }: AgentTimelineEntry): AgentTimelineEntry {
  const { sourceSeqRanges: ranges, collapsed } = entry;
  const run = ranges.at(-1)!;
  const isNext = run.endSeq === seqEnd - 1;
  const collapse = item.type === "tool_call" ? "tool_lifecycle" : "identity";
  return {
    ...entry,
    item,
    timestamp,
    seqEnd,
    sourceSeqRanges: isNext
      ? [...ranges.slice(0, -1), { startSeq: run.startSeq, endSeq: seqEnd }]
      : [...ranges, { startSeq: seqEnd, endSeq: seqEnd }],
    collapsed: collapsed.includes(collapse) ? collapsed : [...collapsed, collapse],
  };
}
