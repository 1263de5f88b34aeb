/*
 * Plays a fake host's conversation into the session's timeline and compares the rows that come out
 * with a plain reading of the same lanes. `Play` holds both ends: `tell` appends an item to the
 * host and, once a page has been fetched, hands the same event to `held`, from which `lanes`
 * derives tail and head. `show` turns those lanes into rows. The random plays look for text that
 * is lost, doubled or misplaced; the other tests follow stopped compactions, steering prompts, and
 * the objects and ids that must outlast a change.
 */
import { expect, test } from "vitest";
import type { AgentTimelineItem } from "@/protocol/timeline-items";
import { processAgentStreamEvents, type HeldTimeline } from "@/session/timeline/live-events";
import type { StreamItem, StreamLanes } from "@/session/timeline/stream-item";
import { deriveStreamHead, deriveStreamTail } from "@/session/timeline/stream-lanes";
import { processTimelineResponse } from "@/session/timeline/timeline-response";
import { createUserMessage } from "@/session/timeline/user-message";
import { createDice } from "../../../../tests/fakes/dice";
import { PlayedTimeline } from "../../../../tests/fakes/played-timeline";
import { splitMarkdownBlocks } from "../../messages/blocks/split-markdown-blocks";
import { joinMessageParts } from "../join-message-parts";
import { continuesResponse } from "../turn-boundaries";
import type { PresentedItem } from "./presented-item";
import { StreamPresentation } from "./stream-presentation";

/**
 * A failed play reports its seed: STREAM_SEED=17 with STREAM_PLAYS=1 plays that one alone.
 */
const PLAYS = Number(process.env["STREAM_PLAYS"] ?? 60);
const FIRST_SEED = Number(process.env["STREAM_SEED"] ?? 1);

const agentId = "a";
const timestamp = new Date(0);
/**
 * Strung together, these open, close and split Markdown blocks across pieces: "[1" and "]: /x\n\n"
 * make a link definition only side by side, and a fence can stay open for many steps.
 */
const pieces = [
  "word ",
  "so",
  "\n",
  "\n\n",
  "\n\n\n\n",
  "```\n",
  "- a\n",
  "1. b\n\n   c\n",
  "[1",
  "]: /x\n\n",
  "[docs][1] ",
  "  ",
];

/** An agent that speaks while its conversation is shown. */
class Play {
  readonly dice: ReturnType<typeof createDice>;
  readonly #host = new PlayedTimeline();
  #message = 0;
  #turn = 0;
  #count = 0;
  /**
   * Has no record until the first `fetch`. What is told before that is with the host alone.
   */
  held: HeldTimeline = { record: undefined, submissions: [] };

  constructor(dice = createDice(1)) {
    this.dice = dice;
  }

  tell(item: AgentTimelineItem): void {
    const turnId = `t${this.#turn}`;
    const { seq } = this.#host.append(item, turnId);
    if (!this.held.record) return;
    const event = { type: "timeline", provider: "codex", item, turnId } as const;
    // The time comes from `seq` and not from the clock, so a seed gives the same play each time.
    this.held = processAgentStreamEvents(this.held, [
      { event, seq, epoch: this.#host.epoch, timestamp: new Date(seq) },
    ]);
  }

  nextTurn(): void {
    this.#turn += 1;
  }

  say(text: string): void {
    this.tell({ type: "assistant_message", text, messageId: `m${this.#message}` });
  }

  /**
   * "before" asks for what precedes the first item held. The small limit leaves older items with
   * the host, for later steps to bring.
   */
  fetch(direction: "tail" | "before"): void {
    const range = this.held.record?.range;
    const cursor = range && { epoch: range.epoch, seq: range.startSeq };
    this.held = processTimelineResponse({
      payload: this.#host.answer(agentId, { direction, cursor, limit: 4, projection: "projected" }),
      held: this.held,
      request: { acceptedClientMessageIds: [] },
    });
  }

  step(): void {
    // Rolls below 22 say a piece of text, so messages grow over many steps before something else
    // comes between. The count goes up at each step, which keeps ids such as "p7" unique within a
    // play.
    const roll = this.dice.roll(32);
    const text = `p${(this.#count += 1)}`;
    if (roll < 22) this.say(this.dice.pick(pieces));
    else if (roll < 24) this.tell({ type: "user_message", text, messageId: text });
    else if (roll < 25) this.tell(shell(text));
    else if (roll < 26) this.tell({ type: "reasoning", text });
    else if (roll < 27) this.#message += 1;
    else if (roll < 28) this.nextTurn();
    else if (roll < 29) this.fetch("before");
    else if (roll < 31) this.tell({ type: "compaction", status: "completed" });
    else {
      const message = createUserMessage({ clientMessageId: text, text, timestamp });
      // The host is not told of this prompt, so it stays a submission. With the one kept here
      // there are at most two at a time.
      const known = this.held.submissions.slice(-1);
      this.held = { ...this.held, submissions: [...known, { clientMessageId: text, status: "sending", message }] };
    }
  }

  get lanes(): StreamLanes {
    const { record, submissions } = this.held;
    return { tail: record ? deriveStreamTail(record) : [], head: deriveStreamHead(record, submissions) };
  }
}

function shell(callId: string): AgentTimelineItem {
  const detail = { type: "shell", command: "ls" } as const;
  return { type: "tool_call", callId, name: "Bash", detail, status: "completed", error: null };
}

type Level = "overview" | "detailed";

/**
 * Index 0 asks for the whole history; the finished blocks follow it, and the head comes last.
 */
function show(presentation: StreamPresentation, lanes: StreamLanes, level: Level = "detailed"): PresentedItem[] {
  const stream = presentation.present({ ...lanes, level, isTurnActive: true });
  return [...presentation.showHistory(stream, 0), ...stream.head];
}

/** As a row draws it, which reads on in its source. */
function read(item: PresentedItem, head: readonly StreamItem[]): string {
  if (!("text" in item)) return item.kind;
  const source = "source" in item ? item.source : undefined;
  // A row made at "a\n\nb" has the text "b" and a source length of 4. Once the head holds
  // "a\n\nbc", slicing from 4 gives "c", and the row reads "bc".
  const open = head.find(({ id }) => id === source?.id);
  return item.text + (source && open && "text" in open ? open.text.slice(source.length) : "");
}

/**
 * The measure for the random plays: it splits each joined text from its beginning and keeps
 * nothing from one step to the next, whereas the presentation does.
 */
function readPlainly(lanes: StreamLanes): string[] {
  const { tail, head } = joinMessageParts(lanes);
  return [...tail, ...head].flatMap((item) => {
    if (item.kind === "assistant_message") return splitMarkdownBlocks(item.text).map((block) => block.trimEnd());
    return "text" in item ? item.text : item.kind;
  });
}

test(`${PLAYS} random plays show every letter once and in its place, at each step`, { timeout: 600_000 }, () => {
  for (let seed = FIRST_SEED; seed < FIRST_SEED + PLAYS; seed += 1) {
    const play = new Play(createDice(seed));
    // Gives the host a past of varying length, so that the first page can begin in the middle of a
    // conversation.
    for (let count = play.dice.roll(40); count > 0; count -= 1) play.step();
    play.fetch("tail");
    // One presentation serves all 80 steps, so that rows and ids kept from earlier steps are
    // tested too.
    const presentation = new StreamPresentation();
    for (let step = 0; step < 80; step += 1) {
      play.step();
      const { lanes } = play;
      const rows = show(presentation, lanes);
      const shown = rows.map((row) =>
        row.kind === "assistant_message" ? read(row, lanes.head).trimEnd() : read(row, lanes.head),
      );
      // Seed and step stand on both sides only so that a failure names them.
      expect({ seed, step, shown }).toEqual({ seed, step, shown: readPlainly(lanes) });
      // As many different ids as rows means that no two rows share one.
      expect({ seed, step, ids: new Set(rows.map(({ id }) => id)).size }).toEqual({ seed, step, ids: rows.length });
    }
  }
});

test("a compaction that was stopped is gone, and the next one stands in its own place", () => {
  const play = new Play();
  play.fetch("tail");
  const compact = (status: "loading" | "completed") => play.tell({ type: "compaction", status });
  // A new presentation for each look: the result rests on the lanes and the turn's state, not on
  // earlier rows.
  const showTurn = (isTurnActive: boolean) => {
    const presentation = new StreamPresentation();
    const stream = presentation.present({ ...play.lanes, level: "detailed", isTurnActive });
    return [...presentation.showHistory(stream, 0), ...stream.head].map((row) =>
      row.kind === "compaction" ? row.status : row.kind,
    );
  };
  compact("loading");
  expect([showTurn(true), showTurn(false)]).toEqual([["loading"], []]);
  play.nextTurn();
  // This item names turn t1, which shows that the compaction of t0 can't go on, even while a turn
  // is active.
  play.tell(shell("a"));
  expect(showTurn(true)).toEqual(["tool_call"]);
  compact("loading");
  expect(showTurn(true)).toEqual(["tool_call", "loading"]);
  compact("completed");
  // The first round checks what came live, then drops the record and fetches it again, so the
  // second checks what the host kept.
  for (const _ of ["live", "from the host"]) {
    expect(showTurn(true)).toEqual(["tool_call", "completed"]);
    play.held = { record: undefined, submissions: [] };
    play.fetch("tail");
  }
});

test("a message that steers an agent doesn't end the answer above, also before the host has told of it", () => {
  const play = new Play();
  play.fetch("tail");
  play.say("a");
  const message = createUserMessage({ clientMessageId: "c", text: "steer", timestamp });
  play.held = { ...play.held, submissions: [{ clientMessageId: "c", status: "sending", message }] };
  const presentation = new StreamPresentation();
  // The prompt has no turn of its own yet and takes on `activeTurnId`: "t0" is also the turn of
  // "a", "t1" is another, and with null the prompt stays without one.
  const continues = (activeTurnId: string | null) => {
    const { head } = presentation.present({ ...play.lanes, level: "detailed", isTurnActive: true, activeTurnId });
    return continuesResponse(head[0], head[1]);
  };
  // Of a turn that has just begun, nothing is shown yet.
  expect(["t0", "t1", null].map(continues)).toEqual([true, false, false]);
});

/** How many rows are new objects, and so are drawn. */
function countNew(before: readonly PresentedItem[], after: readonly PresentedItem[]): number {
  // `includes` compares objects by identity, so a row with equal content counts as new if it was
  // made again.
  return after.filter((row) => !before.includes(row)).length;
}

test("a word gives the very same stream, a finished block two new rows, and a settled message none but its last", () => {
  const play = new Play();
  play.tell({ type: "user_message", text: "go", messageId: "go" });
  play.fetch("tail");
  const presentation = new StreamPresentation();
  const present = () => presentation.present({ ...play.lanes, level: "detailed", isTurnActive: true });
  play.say("a\n\nb");
  const stream = present();
  const first = show(presentation, play.lanes);
  play.say("c");
  // "c" only lengthens the last row, whose object still says "b" and reads the rest from its
  // source.
  expect(present()).toBe(stream);
  play.say("\n\nd");
  const second = show(presentation, play.lanes);
  // With an empty head nothing is read on from a source: these are the rows' own texts.
  expect(second.map((row) => read(row, []))).toEqual(["go", "a", "bc", "d"]);
  // The two are "bc", now finished, and "d". "go" and "a" are the same objects as before.
  expect(countNew(first, second)).toBe(2);
  play.tell(shell("x"));
  // The two are the message's last block, "d", and the tool call.
  expect(countNew(second, show(presentation, play.lanes))).toBe(2);
});

/**
 * The shared message id makes two texts parts of one message, even with a prompt between them.
 */
const text = (words: string): AgentTimelineItem => ({ type: "assistant_message", text: words, messageId: "m" });
const prompt: AgentTimelineItem = { type: "user_message", text: "steer", messageId: "s" };
const thought: AgentTimelineItem = { type: "reasoning", text: "hm" };
const notice: AgentTimelineItem = { type: "notification", level: "info", message: "" };

test.each<[PresentedItem["kind"], AgentTimelineItem[]]>([
  ["assistant_message", [text("a\n\nb"), prompt, text(" and\n\nc"), thought, notice]],
  ["tool_call", ["a", "b", "c", "d"].map(shell).concat(thought, notice)],
])("a page that brings the beginning of a %s leaves its last row as it was", (kind, items) => {
  const play = new Play();
  // Nothing has been fetched yet, so these go to the host alone, and the page of four that follows
  // leaves the beginning out.
  for (const item of items) play.tell(item);
  play.fetch("tail");
  const presentation = new StreamPresentation();
  // At the "overview" level a run of tool calls can be one row, whose first call changes when
  // older ones arrive.
  const findRow = () => show(presentation, play.lanes, "overview").findLast((row) => row.kind === kind)!;
  const { id } = findRow();
  const beginning = play.lanes.tail[0];
  play.fetch("before");
  // Makes sure that the older page did change the beginning; otherwise the same id would prove
  // nothing.
  expect(play.lanes.tail[0]).not.toBe(beginning);
  expect(findRow().id).toBe(id);
});
