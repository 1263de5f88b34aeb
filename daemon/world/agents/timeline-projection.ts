import type { AgentTimelineEntry, AgentTimelineItem } from "../../../src/protocol/timeline-items.ts";

/** One thing that was told of an agent. It stands for the numbers after those of the row before, up to its own. */
export type TimelineRow = Pick<AgentTimelineEntry, "provider" | "item" | "turnId" | "timestamp"> & { seq: number };

/** A timeline in whole entries, however many pieces its texts and calls were told in. */
export class TimelineProjection {
  /**
   * All that was told, in its order. The pieces of a text are one row, as are reports of a call that follow each other.
   * Where other rows lie between two reports, only the later one tells what the call does.
   */
  readonly rows: AgentTimelineEntry[] = [];
  /**
   * As a person reads it: all reports of one tool call are one entry too, which stands where the first of them stood. A
   * text that something else interrupted goes on in an entry of its own, so that its numbers are always one run and
   * pages can be cut between entries.
   */
  readonly entries: AgentTimelineEntry[] = [];
  /** Places of the entries that later rows can change. */
  readonly #places = new Map<string, number>();
  /**
   * Places of the calls' latest rows since the last prompt. Rows from before that prompt keep their details, since the
   * conversation can be taken back to there.
   */
  readonly #reports = new Map<string, number>();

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
    const identity = identify(row);
    // The one before may have been cut off: then nothing has told of its end.
    if (row.item.type === "compaction" && row.item.status === "loading") this.#places.delete(identity!);
    if (row.item.type === "user_message") this.#reports.clear();
    if (row.item.type === "tool_call" && identity !== undefined) this.#addReport(entry, identity);
    else this.rows.push(entry);
    const place = identity === undefined ? undefined : this.#places.get(identity);
    if (place === undefined) this.entries.push(entry);
    else this.entries[place] = fold(this.entries[place]!, entry);
    if (identity === undefined) return;
    if (row.item.type === "compaction" && row.item.status === "completed") this.#places.delete(identity);
    else if (place === undefined) this.#places.set(identity, this.entries.length - 1);
  }

  #addReport(report: AgentTimelineEntry, identity: string): void {
    const place = this.#reports.get(identity) ?? -1;
    const earlier = this.rows[place];
    if (earlier && place === this.rows.length - 1) {
      this.rows[place] = fold(earlier, report);
      return;
    }
    if (earlier) this.rows[place] = withoutDetail(earlier);
    this.#reports.set(identity, this.rows.push(report) - 1);
  }
}

type Fields = Omit<TimelineRow, "seq">;

function withoutDetail(row: AgentTimelineEntry): AgentTimelineEntry {
  const { item } = row;
  if (item.type !== "tool_call" || item.status !== "running") return row;
  return { ...row, item: { ...item, detail: { type: "unknown", input: null, output: null } } };
}

function toEntry(row: Fields, seqStart: number, seqEnd: number): AgentTimelineEntry {
  return {
    ...row,
    seqStart,
    seqEnd,
    sourceSeqRanges: [{ startSeq: seqStart, endSeq: seqEnd }],
    collapsed: seqStart === seqEnd ? [] : [collapseOf(row.item)],
  };
}

function collapseOf({ type }: AgentTimelineItem): AgentTimelineEntry["collapsed"][number] {
  if (type === "assistant_message") return "assistant_merge";
  if (type === "reasoning") return "reasoning_merge";
  return type === "tool_call" ? "tool_lifecycle" : "identity";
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
  return item.type === "compaction" ? `compaction ${turnId}` : undefined;
}

function fold(entry: AgentTimelineEntry, next: AgentTimelineEntry): AgentTimelineEntry {
  const { item, timestamp, seqStart, seqEnd } = next;
  const { sourceSeqRanges: ranges, collapsed } = entry;
  const run = ranges.at(-1)!;
  const isNext = run.endSeq === seqStart - 1;
  const collapse = collapseOf(item);
  return {
    ...entry,
    item,
    timestamp,
    seqEnd,
    sourceSeqRanges: isNext
      ? [...ranges.slice(0, -1), { startSeq: run.startSeq, endSeq: seqEnd }]
      : [...ranges, { startSeq: seqStart, endSeq: seqEnd }],
    collapsed: collapsed.includes(collapse) ? collapsed : [...collapsed, collapse],
  };
}
