import { deepEqual, equal, notEqual } from "node:assert/strict";
import { appendFileSync, renameSync, writeSync } from "node:fs";
import { appendFile, mkdir, mkdtemp, readFile, rename, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import type {
  AgentTimelineEntry,
  AgentTimelineItem,
  ToolCallTimelineItem,
} from "../../../src/protocol/timeline-items.ts";
import { createDice } from "../../../tests/fakes/dice.ts";
import { AgentTimeline } from "./agent-timeline.ts";

vi.mock("node:fs", async (load) => {
  const fs = await load<typeof import("node:fs")>();
  return { ...fs, writeSync: vi.fn<typeof fs.writeSync>(fs.writeSync) };
});

let folder: string;
let path: string;
const open = () => new AgentTimeline(path, "claude");
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), "ruvak-"));
  path = join(folder, "timeline.jsonl");
});
afterEach(() => rm(folder, { recursive: true }));

const timestamp = "2026-01-01T00:00:00.000Z";
const prompt = (text: string): AgentTimelineItem => ({ type: "user_message", text, messageId: text });
const piece = (text: string, messageId = "m"): AgentTimelineItem => ({ type: "assistant_message", text, messageId });
const thought = (text: string): AgentTimelineItem => ({ type: "reasoning", text });
const call = (callId: string, status: "running" | "completed"): ToolCallTimelineItem => ({
  type: "tool_call",
  callId,
  name: "Bash",
  detail: { type: "shell", command: callId },
  status,
  error: null,
});

/** Calls that end out of order and in the middle of a text, as parallel ones do. */
const rows = [
  prompt("one"), // 1
  thought("a"), // 2
  thought("b"), // 3
  call("x", "running"), // 4
  call("y", "running"), // 5
  piece("1"), // 6
  piece("2"), // 7
  call("y", "completed"), // 8
  piece("3"), // 9
  piece("4", "other"), // 10
  prompt("two"), // 11
  call("x", "completed"), // 12
  piece("5", "last"), // 13
  piece("6", "last"), // 14
];

async function openFilled(): Promise<AgentTimeline> {
  const timeline = open();
  for (const item of rows) timeline.append({ item, timestamp });
  return timeline;
}

test("folds the pieces of a text and the reports of a call, and says which rows those were", async () => {
  const { entries } = await openFilled();
  const texts = entries.map(({ item }) => ("text" in item ? item.text : "callId" in item && item.callId + item.status));
  const ranges = entries.map(({ sourceSeqRanges }) =>
    sourceSeqRanges.map(({ startSeq, endSeq }) => [startSeq, endSeq]),
  );
  expect(texts.map((text, index) => [text, ranges[index]])).toEqual([
    ["one", [[1, 1]]],
    ["ab", [[2, 3]]],
    [
      "xcompleted",
      [
        [4, 4],
        [12, 12],
      ],
    ],
    [
      "ycompleted",
      [
        [5, 5],
        [8, 8],
      ],
    ],
    ["12", [[6, 7]]],
    ["3", [[9, 9]]],
    ["4", [[10, 10]]],
    ["two", [[11, 11]]],
    ["56", [[13, 14]]],
  ]);
});

test("calls that report often take the room of few reports, and can be taken back", async () => {
  const timeline = open();
  const output = "x".repeat(50_000);
  const tell = (callId: string, detail: object = {}) => {
    const item = call(callId, "running");
    timeline.append({ item: { ...item, detail: { type: "shell", command: callId, ...detail } }, timestamp });
  };
  for (let count = 0; count < 50; count += 1) for (const id of ["x", "x", "y"]) tell(id, { output });
  timeline.append({ item: prompt("two"), timestamp });
  tell("x", { output: "more" });
  expect((await readFile(path)).length).toBeLessThan(8 * output.length);
  const { epoch, rows: held, entries } = timeline;
  expect(held.map(({ seqEnd }) => seqEnd)).toEqual(
    [...Array(50).keys()].flatMap((n) => [3 * n + 2, 3 * n + 3]).concat(151, 152),
  );
  expect(open()).toMatchObject({ epoch, rows: held, entries });
  timeline.cut(151);
  expect(timeline.entries).toMatchObject([{ item: { detail: { output } } }, { item: { detail: { output } } }]);
});

test("a jump into the middle of a text takes the whole text", async () => {
  const timeline = await openFilled();
  const cursor = { epoch: timeline.epoch, seq: 14 };
  const page = timeline.page({ direction: "before", limit: 1, cursor, mergeWindow: true });
  expect(page).toMatchObject({ startCursor: { seq: 13 }, endCursor: { seq: 14 }, hasNewer: false, mergeWindow: true });
});

test("what is cut off is gone, and whoever knew it has to start anew", async () => {
  const timeline = await openFilled();
  const cursor = { epoch: timeline.epoch, seq: 12 };
  timeline.cut(11);
  const { epoch } = timeline;
  expect(epoch).not.toBe(cursor.epoch);
  const anew = { reset: true, direction: "tail", epoch, window: { minSeq: 1, maxSeq: 10, nextSeq: 11 } };
  expect(timeline.page({ direction: "after", cursor })).toMatchObject(anew);
  expect(timeline.page({ direction: "after", cursor: { epoch, seq: 12 } })).toMatchObject(anew);
  expect(timeline.page({ direction: "after", cursor: { epoch, seq: 10 } })).toMatchObject({
    reset: false,
    entries: [],
  });
});

test("what can't be written is not there, and harms nothing", async () => {
  const timeline = await openFilled();
  const { epoch } = timeline;
  await rename(path, `${path} elsewhere`);
  await mkdir(`${path}.new`);
  expect(() => timeline.append({ item: prompt("three"), timestamp })).toThrow("ENOENT");
  expect(() => timeline.cut(11)).toThrow("EISDIR");
  await rename(`${path} elsewhere`, path);
  await appendFile(path, "half a line of it");
  expect(timeline.append({ item: prompt("four"), timestamp })).toEqual({ epoch, seq: rows.length + 1 });
  expect(open()).toMatchObject({ epoch, rows: timeline.rows });
});

test("of rows that the disk takes only in part, none come back later", async () => {
  const { epoch, rows: held } = await openFilled();
  vi.mocked(writeSync).mockImplementationOnce(() => {
    appendFileSync(path, `${JSON.stringify({ item: prompt("3"), timestamp })}\n{"item":`);
    throw new Error("The disk is full");
  });
  const timeline = open();
  expect(() => timeline.append({ item: prompt("3"), timestamp }, { item: prompt("4"), timestamp })).toThrow("full");
  expect(open()).toMatchObject({ epoch, rows: held });
});

test("what nobody has asked for in a while is read anew", () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const timeline = open();
  timeline.append({ item: prompt("one"), timestamp });
  vi.advanceTimersByTime(200_000);
  const held = timeline.rows;
  vi.advanceTimersByTime(200_000);
  expect(timeline.rows).toBe(held);
  vi.advanceTimersByTime(300_000);
  expect(timeline.rows).not.toBe(held);
  expect(timeline.append({ item: prompt("two"), timestamp }).seq).toBe(2);
  expect(timeline.rows).toMatchObject([...held, { item: prompt("two") }]);
  vi.advanceTimersByTime(400_000);
  renameSync(path, `${path} elsewhere`);
  expect(() => timeline.append({ item: prompt("three"), timestamp })).toThrow("ENOENT");
  renameSync(`${path} elsewhere`, path);
  expect(timeline.append({ item: prompt("three"), timestamp }).seq).toBe(3);
});

test("the file of an older version keeps its numbers, and gets shorter", async () => {
  const lines = Array.from({ length: 1000 }, (_, index) => ({ item: piece(`${index} `), timestamp }));
  const all = [{ epoch: "old" }, { item: prompt("one"), timestamp }, ...lines, { item: prompt("two"), timestamp }];
  await writeFile(path, all.map((line) => `${JSON.stringify(line)}\n`).join(""));
  const { epoch, rows: held } = open();
  expect([epoch, ...held.map(({ seqStart, seqEnd }) => [seqStart, seqEnd])]).toEqual([
    "old",
    [1, 1],
    [2, 1001],
    [1002, 1002],
  ]);
  expect((await readFile(path, "utf8")).split("\n")).toHaveLength(5);
  expect(open().rows).toEqual(held);
});

/** A timeline that is told, cut, closed and torn at random, beside the plain list of what was told. */
class Play {
  readonly #dice: ReturnType<typeof createDice>;
  #timeline!: AgentTimeline;
  #told: AgentTimelineItem[] = [];

  constructor(seed: number) {
    this.#dice = createDice(seed);
  }

  async run(): Promise<void> {
    await rm(path, { force: true });
    this.#timeline = open();
    for (let step = 0; step < 20; step += 1) {
      await this.#step();
      this.#compare();
    }
  }

  async #step(): Promise<void> {
    const { roll } = this.#dice;
    const { epoch } = this.#timeline;
    const kind = roll(15);
    if (kind === 0) {
      this.#timeline = open();
      equal(this.#timeline.epoch, epoch);
    } else if (kind === 1) {
      const line = JSON.stringify({ item: piece("lost"), timestamp });
      await appendFile(path, line.slice(0, 1 + roll(line.length - 1)));
      this.#timeline = open();
      notEqual(this.#timeline.epoch, epoch);
    } else if (kind === 2) {
      const prompts = this.#told.flatMap(({ type }, index) => (type === "user_message" ? index : []));
      const index = prompts.length > 0 ? this.#dice.pick(prompts) : this.#told.length;
      this.#timeline.cut(index + 1);
      this.#told.splice(index);
    } else {
      const isLong = kind === 3;
      for (let count = isLong ? 700 : roll(10); count > 0; count -= 1) this.#tell(isLong ? 200 : 12);
    }
  }

  /** One in `rarity` pieces of one message is something else instead, of each kind. */
  #tell(rarity: number): void {
    const { roll, pick } = this.#dice;
    const word = `${roll(10)} `;
    const aCall = call(`call ${roll(5)}`, pick(["running", "completed"]));
    const item = [prompt(word), thought(word), aCall, piece(word, "other")][roll(rarity)] ?? piece(word);
    this.#told.push(item);
    this.#timeline.append({ item, timestamp });
  }

  #compare(): void {
    const expected = fold(this.#told);
    deepEqual(this.#timeline.entries.map(describe), expected);
    deepEqual(this.#readBack(1 + this.#dice.roll(5)), expected);
    const seq = this.#dice.roll(this.#told.length + 1);
    const missed = expected.filter(({ runs }) => runs.at(-1)![1] > seq);
    deepEqual(this.#readOn(seq, 1 + this.#dice.roll(5)), missed);
  }

  /** Pages going back meet without a gap and share nothing. */
  #readBack(limit: number): Told[] {
    let page = this.#timeline.page({ limit });
    const entries = [...page.entries];
    while (page.hasOlder && page.startCursor) {
      const cursor = page.startCursor;
      page = this.#timeline.page({ direction: "before", limit, cursor });
      equal(page.endCursor?.seq, cursor.seq - 1);
      entries.unshift(...page.entries);
    }
    return entries.map(describe);
  }

  /** Pages going on bring everything that a client has missed, wherever it stopped. */
  #readOn(seq: number, limit: number): Told[] {
    const { epoch } = this.#timeline;
    const entries = new Set<AgentTimelineEntry>();
    for (let cursor = { epoch, seq }, newer = true; newer;) {
      const page = this.#timeline.page({ direction: "after", limit, cursor });
      for (const entry of page.entries) entries.add(entry);
      newer = page.hasNewer;
      equal(page.startCursor?.seq ?? cursor.seq + 1, cursor.seq + 1);
      cursor = page.endCursor ?? cursor;
    }
    return [...entries].toSorted((one, other) => one.seqStart - other.seqStart).map(describe);
  }
}

interface Told {
  text: string;
  /** First and last number of each. */
  runs: [number, number][];
}

const contentOf = (item: AgentTimelineItem) => ("text" in item ? item.text : "callId" in item ? item.status : "");

function describe({ item, sourceSeqRanges }: AgentTimelineEntry): Told {
  return { text: contentOf(item), runs: sourceSeqRanges.map(({ startSeq, endSeq }) => [startSeq, endSeq]) };
}

function fold(items: readonly AgentTimelineItem[]): Told[] {
  const entries: Told[] = [];
  const calls = new Map<string, Told>();
  let last = "";
  for (const [index, item] of items.entries()) {
    const seq = index + 1;
    const key = "callId" in item ? item.callId : "messageId" in item ? `${item.type} ${item.messageId}` : item.type;
    const isCall = item.type === "tool_call";
    const entry = isCall ? calls.get(key) : key === last && item.type !== "user_message" ? entries.at(-1) : undefined;
    last = key;
    if (!entry) {
      entries.push({ text: contentOf(item), runs: [[seq, seq]] });
      if (isCall) calls.set(key, entries.at(-1)!);
      continue;
    }
    entry.text = isCall ? item.status : entry.text + contentOf(item);
    const run = entry.runs.at(-1)!;
    if (run[1] === index) run[1] = seq;
    else entry.runs.push([seq, seq]);
  }
  return entries;
}

test("whatever happens to it, it holds what was told, under the same numbers", async () => {
  for (let seed = 1; seed <= 20; seed += 1) {
    await expect(new Play(seed).run(), `Seed ${seed}`).resolves.toBeUndefined();
  }
});
