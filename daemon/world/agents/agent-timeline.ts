import { z } from "zod";
import { newId } from "../../../src/base/random.ts";
import {
  ToldTimelineItemSchema,
  type AgentTimelineCursor,
  type AgentTimelineEntry,
} from "../../../src/protocol/timeline-items.ts";
import { LineFile } from "../line-file.ts";
import { selectPage, type PageDirection } from "./timeline-page.ts";
import { TimelineProjection, type TimelineRow } from "./timeline-projection.ts";

/** The first line of the file. */
const HeadSchema = z.strictObject({
  epoch: z.string(),
  /** Messages that were cut off, by their clients' ids. */
  cutMessages: z.array(z.string()).default([]),
});
/** A streaming text adds a line with each piece, and a call with each report. Later their lines are joined. */
const RowSchema = z.object({
  item: ToldTimelineItemSchema,
  turnId: z.string().optional(),
  timestamp: z.string(),
  /** Older versions leave it out: each of their lines has the next number. */
  seq: z.number().optional(),
});
const LineSchema = z.union([RowSchema, HeadSchema]);

export interface PageRequest {
  direction?: PageDirection;
  cursor?: AgentTimelineCursor;
  limit?: number;
  projection?: "projected" | "canonical";
  mergeWindow?: boolean;
}

export type NewRow = Pick<TimelineRow, "item" | "turnId" | "timestamp">;

/** In bytes. The file may grow by so much, and by as much again as it had, before its lines are joined. */
const spareLength = 64 * 1024;

/**
 * All that was told of an agent, numbered from 1. Whatever can be read here is written already. Cutting the timeline
 * starts a new epoch, with numbers of its own.
 */
export class AgentTimeline {
  readonly #provider: string;
  readonly #path: string;
  readonly #file: LineFile<typeof LineSchema>;
  #head: z.infer<typeof HeadSchema> = { epoch: "", cutMessages: [] };
  #projection = new TimelineProjection();
  /** About the file's length when each row last had one line. */
  #joinedLength = 0;
  /** The file has the epoch, and every row. */
  #isWritten = false;

  static async open(path: string, provider: string): Promise<AgentTimeline> {
    const timeline = new AgentTimeline(path, provider);
    const { entries, isTorn } = await timeline.#file.read();
    for (const line of entries) {
      if ("epoch" in line) timeline.#head = line;
      else timeline.#add(line);
    }
    // Of a file that has lost its end, clients may know more than it holds. Its numbers must not be given out again.
    if (isTorn || !timeline.epoch) timeline.renew();
    else {
      timeline.#isWritten = true;
      timeline.#joinedLength = Buffer.byteLength(JSON.stringify(timeline.rows));
      timeline.#joinLines();
    }
    return timeline;
  }

  private constructor(path: string, provider: string) {
    this.#provider = provider;
    this.#path = path;
    this.#file = new LineFile(path, LineSchema);
  }

  get epoch(): string {
    return this.#head.epoch;
  }

  /** The number of the newest row, 0 when there is none. */
  get maxSeq(): number {
    return this.rows.at(-1)?.seqEnd ?? 0;
  }

  get rows(): readonly AgentTimelineEntry[] {
    return this.#projection.rows;
  }

  get entries(): readonly AgentTimelineEntry[] {
    return this.#projection.entries;
  }

  /** Whether the agent has ever had this message, by its client's id: also when it was cut off since. */
  hasHadMessage(id: string): boolean {
    return this.#head.cutMessages.includes(id) || this.rows.some((row) => clientIdOf(row) === id);
  }

  /** Throws when the rows can't be written; then there are none. Gives the place of the last. */
  append(...rows: NewRow[]): AgentTimelineCursor {
    if (!this.#isWritten) this.#rewrite(this.#head, this.rows);
    const next = this.maxSeq + 1;
    const numbered = rows.map((row, index) => ({ ...row, seq: next + index }));
    this.#file.append(numbered);
    for (const row of numbered) this.#add(row);
    this.#joinLines();
    return { epoch: this.epoch, seq: this.maxSeq };
  }

  /** Keeps the rows before the one that begins with `seq`, in a new epoch. */
  cut(seq = Infinity): void {
    const kept = this.rows.filter(({ seqStart }) => seqStart < seq);
    const cutMessages = this.rows.slice(kept.length).flatMap((row) => clientIdOf(row) ?? []);
    const head = { epoch: newId(), cutMessages: [...this.#head.cutMessages, ...cutMessages] };
    this.#rewrite(head, kept);
    this.#head = head;
    this.#projection = new TimelineProjection();
    for (const { seqEnd, ...row } of kept) this.#projection.add({ ...row, seq: seqEnd });
  }

  /** Starts a new epoch with all that there is. Where the disk is full, it can be read, and the next row writes it. */
  renew(): void {
    try {
      this.cut();
    } catch (error) {
      console.error(`[AgentTimeline] ${this.#path} could not be written:`, error);
      this.#head = { ...this.#head, epoch: newId() };
      this.#isWritten = false;
    }
  }

  page({ direction = "tail", cursor, limit, projection = "projected", mergeWindow }: PageRequest) {
    const { maxSeq, epoch } = this;
    // Whole lines can be missing at the end of a file that was copied or restored, and a client may have them.
    const isLost = direction === "after" && cursor !== undefined && cursor.seq > maxSeq;
    const isStale = isLost || (cursor !== undefined && cursor.epoch !== epoch);
    const served = isStale || !cursor ? "tail" : direction;
    const entries = projection === "canonical" ? this.rows : this.entries;
    const { start, end, ...stretch } = selectPage(entries, served, cursor?.seq ?? 0, limit);
    const position = (seq?: number) => (seq === undefined ? null : { epoch, seq });
    return {
      direction: served,
      projection,
      epoch,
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

  #add({ seq = this.maxSeq + 1, ...row }: z.infer<typeof RowSchema>): void {
    this.#projection.add({ ...row, provider: this.#provider, seq });
  }

  /** Gives each row one line when the file has grown by much. */
  #joinLines(): void {
    if (this.#file.length <= 2 * this.#joinedLength + spareLength) return;
    try {
      this.#rewrite(this.#head, this.rows);
    } catch (error) {
      console.error(`[AgentTimeline] ${this.#path} stays longer than it need be:`, error);
      this.#joinedLength = this.#file.length; // So that it isn't tried again with each row.
    }
  }

  #rewrite(head: z.infer<typeof HeadSchema>, rows: readonly AgentTimelineEntry[]): void {
    const lines = rows.map(({ item, turnId, timestamp, seqEnd: seq }) => ({ item, turnId, timestamp, seq }));
    this.#file.replace([head, ...lines]);
    this.#isWritten = true;
    this.#joinedLength = this.#file.length;
  }
}

function clientIdOf({ item }: AgentTimelineEntry): string | undefined {
  return item.type === "user_message" ? item.clientMessageId : undefined;
}
