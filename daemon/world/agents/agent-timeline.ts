import { z } from "zod";
import { statSync } from "node:fs";
import { newId } from "../../../src/base/random.ts";
import {
  ToldTimelineItemSchema,
  type AgentTimelineCursor,
  type AgentTimelineEntry,
  type ToolCallTimelineItem,
} from "../../../src/protocol/timeline-items.ts";
import { LineFile, type Lines } from "../line-file.ts";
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
/** In milliseconds. What nobody has asked for in so long goes from memory. */
const longestRest = 5 * 60_000;

const noHead = { epoch: "", cutMessages: [] };

/**
 * All that was told of an agent, numbered from 1. Whatever can be read here is written already, so that it is in memory
 * only for as long as somebody asks for it. Cutting the timeline starts a new epoch, with numbers of its own.
 */
export class AgentTimeline {
  readonly #provider: string;
  readonly #path: string;
  readonly #file: LineFile<typeof LineSchema>;
  readonly #lostPowerAt: number;
  #head: z.infer<typeof HeadSchema> = noHead;
  /** Nothing while it is on the disk alone. */
  #told: TimelineProjection | undefined;
  #rest: NodeJS.Timeout | undefined;
  /** About the file's length when each row last had one line. */
  #joinedLength = 0;
  /** The file has the epoch, and every row. */
  #isWritten = false;

  /** `lostPowerAt` is a time: of what was written before it, the disk may lack some that clients have. */
  constructor(path: string, provider: string, lostPowerAt = 0) {
    this.#provider = provider;
    this.#path = path;
    this.#file = new LineFile(path, LineSchema);
    this.#lostPowerAt = lostPowerAt;
  }

  get epoch(): string {
    this.#load();
    return this.#head.epoch;
  }

  /** The number of the newest row, 0 when there is none. */
  get maxSeq(): number {
    return this.rows.at(-1)?.seqEnd ?? 0;
  }

  get rows(): readonly AgentTimelineEntry[] {
    return this.#load().rows;
  }

  get entries(): readonly AgentTimelineEntry[] {
    return this.#load().entries;
  }

  /** In bytes. The file is not read for it. */
  get fileLength(): number {
    return statSync(this.#path, { throwIfNoEntry: false })?.size ?? 0;
  }

  /** For an agent that has been cut off: what there is to tell of the calls that will never end. */
  describeCutOff(): { item: ToolCallTimelineItem; turnId?: string | undefined }[] {
    return this.entries.flatMap(({ item, turnId }) =>
      item.type === "tool_call" && item.status === "running"
        ? { item: { ...item, status: "canceled", error: null }, turnId }
        : [],
    );
  }

  /** Whether there may be a newer prompt. Looks at the file's end alone, and can take something else for one. */
  mayHavePromptAfter(time: string): boolean {
    const line = this.#file.findLastLine('"type":"user_message"');
    const [, timestamp = ""] = /.*"timestamp":"([^"]*)"/.exec(line ?? "") ?? [];
    return timestamp > time;
  }

  /** Whether the agent has ever had this message, by its client's id: also when it was cut off since. */
  hasHadMessage(id: string): boolean {
    const { rows } = this.#load();
    return this.#head.cutMessages.includes(id) || rows.some((row) => clientIdOf(row) === id);
  }

  /** Throws when the rows can't be written; then there are none. Gives the place of the last. */
  append(...rows: NewRow[]): AgentTimelineCursor {
    const { rows: told } = this.#load();
    if (!this.#isWritten) this.#rewrite(this.#head, told);
    const next = this.maxSeq + 1;
    const numbered = rows.map((row, index) => ({ ...row, seq: next + index }));
    this.#file.append(numbered);
    for (const row of numbered) this.#add(row);
    this.#joinLines();
    return { epoch: this.epoch, seq: this.maxSeq };
  }

  /**
   * For what has to be told even where the disk is full: it begins a new epoch, and is written with the next row that the
   * disk takes.
   */
  addUnwritten(row: NewRow): void {
    this.#load();
    this.#beginUnwritten();
    this.#add(row);
  }

  /** Keeps the rows before the one that begins with `seq`, in a new epoch. */
  cut(seq = Infinity): void {
    const kept = this.rows.filter(({ seqStart }) => seqStart < seq);
    const cutMessages = this.rows.slice(kept.length).flatMap((row) => clientIdOf(row) ?? []);
    const head = { epoch: newId(), cutMessages: [...this.#head.cutMessages, ...cutMessages] };
    this.#rewrite(head, kept);
    this.#head = head;
    this.#told = new TimelineProjection();
    for (const { seqEnd, ...row } of kept) this.#told.add({ ...row, seq: seqEnd });
  }

  /**
   * Starts a new epoch with all that there is. Where the disk is full, the timeline can still be read, and the next row
   * that is told tries to write all of it again.
   */
  #renew(): void {
    try {
      this.cut();
    } catch (error) {
      console.error(`[AgentTimeline] ${this.#path} could not be written:`, error);
      this.#beginUnwritten();
    }
  }

  /** An epoch that the disk doesn't know: whatever it holds, no number of a row is given out twice. */
  #beginUnwritten(): void {
    this.#head = { ...this.#head, epoch: newId() };
    this.#isWritten = false;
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

  /** To be called before it is read for a client: a conversation of some thousand entries takes a while to read. */
  async prepare(): Promise<void> {
    if (this.#told) return;
    const lines = await this.#file.readInSteps();
    if (!this.#told) this.#take(lines); // Else somebody could not wait, and may have added something.
  }

  /** Has it in memory for a while. */
  #load(): TimelineProjection {
    if (this.#told) {
      this.#rest?.refresh();
      return this.#told;
    }
    return this.#take(this.#file.read());
  }

  #take({ entries, isTorn }: Lines<typeof LineSchema>): TimelineProjection {
    const told = (this.#told = new TimelineProjection());
    this.#head = noHead;
    for (const line of entries) {
      if ("epoch" in line) this.#head = line;
      else this.#add(line);
    }
    // Of a file that has lost its end, clients may know more than it holds. Its numbers must not be given out again.
    if (isTorn || !this.#head.epoch || this.#mayHaveLost()) this.#renew();
    else {
      this.#isWritten = true;
      const isJoined = told.rows.length === entries.length - 1;
      this.#joinedLength = isJoined ? this.#file.length : Buffer.byteLength(JSON.stringify(told.rows));
      this.#joinLines();
    }
    this.#rest ??= setTimeout(() => this.#forget(), longestRest).unref();
    this.#rest.refresh();
    return this.#told;
  }

  #mayHaveLost(): boolean {
    return this.#lostPowerAt > 0 && statSync(this.#path).mtimeMs <= this.#lostPowerAt;
  }

  #forget(): void {
    if (this.#isWritten) this.#told = undefined;
    else this.#rest?.refresh(); // The disk was full, and lacks some of it.
  }

  #add({ seq = this.maxSeq + 1, ...row }: z.infer<typeof RowSchema>): void {
    this.#load().add({ ...row, provider: this.#provider, seq });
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
