import { z } from "zod";
import { newId } from "../../../src/base/random.ts";
import {
  AgentTimelineItemPayloadSchema,
  type AgentTimelineCursor,
  type AgentTimelineEntry,
} from "../../../src/protocol/timeline-items.ts";
import { LineFile } from "../line-file.ts";
import { selectPage, type PageDirection } from "./timeline-page.ts";
import { TimelineProjection, toEntry, type TimelineRow } from "./timeline-projection.ts";

/** The first line of the file says which epoch its rows belong to; the others are the rows, from number 1. */
const LineSchema = z.union([
  z.strictObject({ epoch: z.string() }),
  z.object({ item: AgentTimelineItemPayloadSchema, turnId: z.string().optional(), timestamp: z.string() }),
]);

export interface PageRequest {
  direction?: PageDirection;
  cursor?: AgentTimelineCursor;
  limit?: number;
  projection?: "projected" | "canonical";
  mergeWindow?: boolean;
}

export type NewRow = Pick<TimelineRow, "item" | "turnId" | "timestamp">;

/** All that was told of an agent, numbered from 1. Cutting it starts a new epoch, with numbers of its own. */
export class AgentTimeline {
  readonly #provider: string;
  readonly #file: LineFile<typeof LineSchema>;
  #epoch = newId();
  #rows: TimelineRow[] = [];
  #projection = new TimelineProjection();

  static async open(path: string, provider: string): Promise<AgentTimeline> {
    const timeline = new AgentTimeline(path, provider);
    const lines = await timeline.#file.read();
    const head = lines.find((line) => "epoch" in line);
    const rows = lines.filter((line) => "item" in line);
    if (head) timeline.#fill(head.epoch, rows);
    else await timeline.#file.replace([{ epoch: timeline.#epoch }]);
    return timeline;
  }

  private constructor(path: string, provider: string) {
    this.#provider = provider;
    this.#file = new LineFile(path, LineSchema);
  }

  get epoch(): string {
    return this.#epoch;
  }

  get rows(): readonly TimelineRow[] {
    return this.#rows;
  }

  get entries(): readonly AgentTimelineEntry[] {
    return this.#projection.entries;
  }

  append(row: NewRow): AgentTimelineCursor {
    this.#file.append(row);
    return { epoch: this.#epoch, seq: this.#add(row) };
  }

  /** Keeps the rows before `seq`, in a new epoch. */
  cut(seq = Infinity): void {
    const rows = this.#rows.filter((row) => row.seq < seq);
    const kept = rows.map(({ item, turnId, timestamp }) => ({ item, turnId, timestamp }));
    this.#fill(newId(), kept);
    void this.#file.replace([{ epoch: this.#epoch }, ...kept]);
  }

  page({ direction = "tail", cursor, limit, projection = "projected", mergeWindow }: PageRequest) {
    const maxSeq = this.#rows.length;
    // A crash can cost the newest rows, and a client may have them.
    const isLost = direction === "after" && cursor !== undefined && cursor.seq > maxSeq;
    const isStale = isLost || (cursor !== undefined && cursor.epoch !== this.#epoch);
    const served = isStale || !cursor ? "tail" : direction;
    const entries = projection === "canonical" ? this.#rows.map(toEntry) : this.#projection.entries;
    const { start, end, ...stretch } = selectPage(entries, served, cursor?.seq ?? 0, limit);
    const position = (seq?: number) => (seq === undefined ? null : { epoch: this.#epoch, seq });
    return {
      direction: served,
      projection,
      epoch: this.#epoch,
      reset: isStale,
      staleCursor: isStale,
      gap: false,
      window: { minSeq: Math.min(1, maxSeq), maxSeq, nextSeq: maxSeq + 1 },
      startCursor: position(start),
      endCursor: position(end),
      ...stretch,
      entries: [...stretch.entries],
      mergeWindow: mergeWindow && !isStale ? true : undefined,
    };
  }

  /** Resolves when the disk has all of it. */
  get written(): Promise<void> {
    return this.#file.written;
  }

  #fill(epoch: string, rows: readonly NewRow[]): void {
    this.#epoch = epoch;
    this.#rows = [];
    this.#projection = new TimelineProjection();
    for (const row of rows) this.#add(row);
  }

  #add(row: NewRow): number {
    const seq = this.#rows.length + 1;
    const numbered = { ...row, provider: this.#provider, seq };
    this.#rows.push(numbered);
    this.#projection.add(numbered);
    return seq;
  }
}
