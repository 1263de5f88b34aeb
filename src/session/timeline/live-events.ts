import type { AgentTimelineItem } from "../../protocol/timeline-items.ts";
import { matchSubmission, type MessageSubmission } from "../message-submissions.ts";
import { isPlacedEvent, processTimelineSequencingGate, type LiveTimelineEvent } from "./sequencing-gate.ts";
import {
  isNextPiece,
  isSameThing,
  joinPieces,
  mergeReports,
  withoutCarriageReturns,
  type TimelineEntry,
} from "./timeline-entry.ts";
import type { TimelineRange } from "./timeline-range.ts";
import type { TimelineRecord } from "./timeline-record.ts";

/** What is held of an agent's conversation. */
export interface HeldTimeline {
  /** Absent: nothing is known yet. */
  record: TimelineRecord | undefined;
  /** The messages from here that the timeline does not show yet. */
  submissions: readonly MessageSubmission[];
}

export interface AgentStreamFoldResult extends HeldTimeline {
  /** Events that came before their turn. They go on from a page that is still to come. */
  waiting: LiveTimelineEvent[];
}

/** Folds live events, in the order in which they came, into a timeline: each once, and none before its turn. */
export function processAgentStreamEvents(
  { record, submissions }: HeldTimeline,
  events: readonly LiveTimelineEvent[],
): AgentStreamFoldResult {
  // The first page has all that is told without a number.
  if (!record) return { record, submissions, waiting: events.filter((live) => !isUnplacedItem(live)) };
  const draft = new RecordDraft(record, submissions);
  let waiting = events;
  for (let isProgress = true; isProgress && waiting.length > 0;) {
    const before = waiting;
    waiting = draft.take(before);
    // An event that had overtaken others may follow on from them now.
    isProgress = waiting.length > 0 && waiting.length < before.length;
  }
  return { ...draft.finish(), waiting: [...waiting] };
}

/** A record that several events change, one after the other. It copies what is settled once, when something settles. */
class RecordDraft {
  readonly #record: TimelineRecord;
  readonly #submissionsBefore: readonly MessageSubmission[];
  #submissions: readonly MessageSubmission[];
  #range: TimelineRange;
  #open: TimelineEntry | null;
  #settled: TimelineEntry[] | undefined;

  constructor(record: TimelineRecord, submissions: readonly MessageSubmission[]) {
    this.#record = record;
    this.#submissionsBefore = this.#submissions = submissions;
    this.#range = record.range;
    this.#open = record.open;
  }

  /** Gives back what has to wait. What tells of a turn's end waits with the words that came before it. */
  take(events: readonly LiveTimelineEvent[]): readonly LiveTimelineEvent[] {
    const waiting: LiveTimelineEvent[] = [];
    for (const live of events) {
      const isBehind = waiting.length > 0 && !isPlacedEvent(live);
      const decision = isBehind ? "wait" : processTimelineSequencingGate(live, this.#range);
      if (decision === "wait") waiting.push(live);
      if (decision === "apply") this.#apply(live);
    }
    return waiting;
  }

  finish(): HeldTimeline {
    const { entries, range, open } = this.#record;
    const isUnchanged = !this.#settled && this.#range === range && this.#open === open;
    return {
      record: isUnchanged ? this.#record : { range: this.#range, entries: this.#settled ?? entries, open: this.#open },
      submissions: this.#submissions === this.#submissionsBefore ? this.#submissionsBefore : this.#submissions,
    };
  }

  #apply(live: LiveTimelineEvent): void {
    const { event, timestamp } = live;
    if (event.type !== "timeline") {
      if (["turn_completed", "turn_failed", "turn_canceled"].includes(event.type)) this.#settle();
      return;
    }
    const { provider, turnId, item } = event;
    const isPlaced = isPlacedEvent(live);
    if (isPlaced) this.#range = { ...this.#range, endSeq: live.seq };
    this.#add({
      provider,
      item: withoutCarriageReturns(item),
      ...(turnId && { turnId }),
      timestamp,
      runs: isPlaced ? [{ startSeq: live.seq, endSeq: live.seq }] : [],
      ...(!isPlaced && { localId: `at_${timestamp.getTime()}_${this.#entries.length + (this.#open ? 1 : 0)}` }),
    });
  }

  #add(told: TimelineEntry): void {
    if (isText(told.item)) return this.#addText(told);
    const place = this.#findSameThing(told);
    const held = place < 0 ? undefined : this.#entries[place];
    if (held) {
      this.#writable()[place] = mergeReports(held, told);
      return;
    }
    this.#settle();
    this.#writable().push(told.item.type === "user_message" ? this.#recogniseSent(told) : told);
  }

  #addText(told: TimelineEntry): void {
    if (!this.#open && isNextPiece(this.#entries.at(-1), told)) this.#open = this.#writable().pop()!;
    if (this.#open && isNextPiece(this.#open, told)) {
      this.#open = joinPieces(this.#open, told);
      return;
    }
    this.#settle();
    this.#open = told;
  }

  #findSameThing(told: TimelineEntry): number {
    const goesOn = told.item.type === "tool_call" || told.item.type === "plugin";
    return goesOn ? this.#entries.findLastIndex((held) => isSameThing(held, told)) : -1;
  }

  #recogniseSent(echo: TimelineEntry): TimelineEntry {
    const submission = matchSubmission(this.#submissions, echo);
    if (!submission) return echo;
    this.#submissions = this.#submissions.filter((each) => each !== submission);
    return { ...echo, sent: submission.message };
  }

  #settle(): void {
    if (this.#open) this.#writable().push(this.#open);
    this.#open = null;
  }

  get #entries(): readonly TimelineEntry[] {
    return this.#settled ?? this.#record.entries;
  }

  #writable(): TimelineEntry[] {
    return (this.#settled ??= [...this.#record.entries]);
  }
}

function isUnplacedItem(live: LiveTimelineEvent): boolean {
  return live.event.type === "timeline" && !isPlacedEvent(live);
}

function isText({ type }: AgentTimelineItem): boolean {
  return type === "assistant_message" || type === "reasoning";
}
