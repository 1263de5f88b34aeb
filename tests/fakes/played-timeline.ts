/*
 * Keeps an agent's timeline as numbered rows and derives two things from them: `answer` serves a
 * page through the daemon's own projection and paging, and `read` gives plain lines of text to
 * compare with. As long as rows change through `append` and `rewind`, their numbers run from 1
 * without holes, so that the count of rows is also the highest number. A rewind begins a new
 * epoch, which makes the cursors from before it stale.
 */
import { selectPage } from "../../daemon/world/agents/timeline-page.ts";
import { TimelineProjection } from "../../daemon/world/agents/timeline-projection.ts";
import type { AgentTimelineCursor, AgentTimelineItem, SourceSeqRange } from "../../src/protocol/timeline-items.ts";
import type { TimelineFetchPlan } from "../../src/session/timeline/timeline-fetch-plans.ts";
import type { TimelinePage } from "../../src/session/timeline/timeline-page.ts";

export interface PlayedRow {
  seq: number;
  item: AgentTimelineItem;
  turnId?: string;
}

const provider = "codex";

/** One agent's timeline as a host keeps it: the plain truth that the app's picture is compared with. */
export class PlayedTimeline {
  epoch = "epoch 1";
  rows: PlayedRow[] = [];
  /** Some hosts list each number of an entry by itself. */
  listsEachNumber = false;
  #epochs = 1;

  append(item: AgentTimelineItem, turnId?: string): PlayedRow {
    const row = { seq: this.rows.length + 1, item, ...(turnId && { turnId }) };
    this.rows.push(row);
    return row;
  }

  /** Takes the agent back to before this row. */
  rewind(seq: number): void {
    // The row `seq` goes too: a rewind to 3 keeps rows 1 and 2, and the next row appended is 3
    // again. Only the epoch tells the new 3 from the old one.
    this.rows = this.rows.slice(0, seq - 1);
    this.epoch = `epoch ${(this.#epochs += 1)}`;
  }

  answer(agentId: string, { direction, cursor, limit, mergeWindow }: TimelineFetchPlan): TimelinePage {
    const projection = new TimelineProjection();
    for (const row of this.rows) projection.add({ ...row, provider, timestamp: "2026-01-01T00:00:00Z" });
    // Without rows this is 0, and the window below then has `minSeq` 0, `maxSeq` 0 and `nextSeq`
    // 1.
    const maxSeq = this.rows.length;
    // A cursor of another epoch is stale, and so is one that asks for what follows a number not
    // yet reached: with 5 rows, after 5 is valid and after 6 is not. A stale cursor gets the tail,
    // with `reset` set.
    const isStale =
      cursor !== undefined && (cursor.epoch !== this.epoch || (direction === "after" && cursor.seq > maxSeq));
    const served = isStale || !cursor ? "tail" : direction;
    const { start, end, ...stretch } = selectPage(projection.entries, served, cursor?.seq ?? 0, limit);
    const at = (seq: number | undefined): AgentTimelineCursor | null =>
      seq === undefined ? null : { epoch: this.epoch, seq };
    // The copy shares no items with `rows`, so a change on one side can't show on the other.
    return structuredClone({
      requestId: "",
      agentId,
      agent: null,
      projection: "projected",
      direction: served,
      epoch: this.epoch,
      reset: isStale,
      staleCursor: isStale,
      gap: false,
      window: { minSeq: Math.min(1, maxSeq), maxSeq, nextSeq: maxSeq + 1 },
      startCursor: at(start),
      endCursor: at(end),
      ...stretch,
      entries: stretch.entries.map((entry) => ({
        ...entry,
        sourceSeqRanges: this.listsEachNumber ? entry.sourceSeqRanges.flatMap(listNumbers) : entry.sourceSeqRanges,
      })),
      ...(mergeWindow && !isStale && { mergeWindow: true }),
      error: null,
    });
  }

  /** What a person reads, one line a thing. */
  read(): string[] {
    const lines: { key: string; text: string }[] = [];
    const put = (key: string, text: string, isNext = false) => {
      // With `isNext` the latest line of that key is rewritten where it stands, so a tool call
      // whose status changes stays one line in its first place.
      const held = isNext ? lines.findLast((line) => line.key === key) : undefined;
      if (held) held.text = text;
      else lines.push({ key, text });
    };
    for (const { item, turnId } of this.rows) {
      const last = lines.at(-1);
      switch (item.type) {
        case "assistant_message":
        case "reasoning": {
          const key = item.type === "reasoning" ? "thinks" : `says ${item.messageId ?? ""}`;
          // Only neighbours join here: a tool call between two pieces of one message puts the
          // second on a line of its own.
          if (last?.key === key) last.text += item.text;
          else put(key, item.text);
          break;
        }
        case "tool_call":
          put(`call ${turnId ?? ""} ${item.callId}`, item.status, true);
          break;
        case "plugin":
          put(`plugin ${item.id}`, String(item.data), true);
          break;
        case "user_message":
          put("prompt", item.text);
          break;
        case "error":
        case "notification":
          put(item.type, item.message);
          break;
        default: // What a task list or a compaction shows depends on those before it.
      }
    }
    return formatLines(lines);
  }
}

function listNumbers({ startSeq, endSeq }: SourceSeqRange): SourceSeqRange[] {
  // A range from 3 to 5 becomes 3 to 3, 4 to 4 and 5 to 5.
  return Array.from({ length: endSeq - startSeq + 1 }, (_, index) => {
    const seq = startSeq + index;
    return { startSeq: seq, endSeq: seq };
  });
}

/** Blanks alone have no place in a conversation, nor do they separate anything. */
export function formatLines(lines: readonly { key: string; text: string }[]): string[] {
  const seen: { key: string; text: string }[] = [];
  for (const { key, text } of lines) {
    const last = seen.at(-1);
    // Leaving a blank line out before keys are compared lets its neighbours meet: "a" and "b" of
    // one message with an empty prompt between them become "ab". Two prompts in a row stay apart,
    // as only `says` and `thinks` join.
    if (!text.trim()) continue;
    if (last?.key === key && /^(says|thinks)/.test(key)) last.text += text;
    else seen.push({ key, text });
  }
  return seen.map(({ key, text }) => `${key}: ${text.trim().replaceAll(/\s+/g, " ")}`);
}
