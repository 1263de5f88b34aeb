import { appendFile, mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import type { AgentTimelineItem, ToolCallTimelineItem } from "../../../src/protocol/timeline-items.ts";
import { AgentTimeline } from "./agent-timeline.ts";

let folder: string;
const open = () => AgentTimeline.open(join(folder, "timeline.jsonl"), "claude");
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), "ruvak-"));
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
  const timeline = await open();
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

test("pages going back meet without a gap and share nothing", async () => {
  const timeline = await openFilled();
  const walked: unknown[] = [];
  let page = timeline.page({ direction: "tail", limit: 2 });
  for (let cursor = page.startCursor; page.hasOlder && cursor; cursor = page.startCursor) {
    walked.unshift(...page.entries);
    page = timeline.page({ direction: "before", limit: 2, cursor });
    expect(page.endCursor?.seq).toBe(cursor.seq - 1);
  }
  expect([...page.entries, ...walked]).toEqual(timeline.entries);
  expect(page.startCursor?.seq).toBe(1);
});

test("pages going on bring everything that a client has missed, wherever it stopped", async () => {
  const timeline = await openFilled();
  const { epoch } = timeline;
  for (let seq = 0; seq <= rows.length; seq++) {
    const brought = new Set<unknown>();
    for (let cursor = { epoch, seq }, newer = true; newer;) {
      const page = timeline.page({ direction: "after", limit: 2, cursor });
      for (const entry of page.entries) brought.add(entry);
      newer = page.hasNewer;
      expect(page.startCursor?.seq ?? cursor.seq + 1).toBe(cursor.seq + 1);
      cursor = page.endCursor ?? cursor;
    }
    const missed = timeline.entries.filter(({ seqEnd }) => seqEnd > seq);
    expect(brought).toEqual(new Set(missed));
  }
});

test("a jump into the middle of a text takes the whole text", async () => {
  const timeline = await openFilled();
  const cursor = { epoch: timeline.epoch, seq: 14 };
  const page = timeline.page({ direction: "before", limit: 1, cursor, mergeWindow: true });
  expect(page).toMatchObject({ startCursor: { seq: 13 }, endCursor: { seq: 14 }, hasNewer: false, mergeWindow: true });
});

test("outlives the daemon, even one that was cut off in the middle of a line", async () => {
  const before = await openFilled();
  await before.written;
  await appendFile(join(folder, "timeline.jsonl"), '{"item":{"type":"user_mess');
  const after = await open();
  expect([after.epoch, after.entries]).toEqual([before.epoch, before.entries]);
  after.append({ item: prompt("three"), timestamp });
  await after.written;
  expect((await open()).rows).toHaveLength(rows.length + 1);
});

test("what is cut off is gone, and whoever knew it has to start anew", async () => {
  const timeline = await openFilled();
  const cursor = { epoch: timeline.epoch, seq: 12 };
  timeline.cut(11);
  await timeline.written;
  const { epoch } = timeline;
  expect(epoch).not.toBe(cursor.epoch);
  expect((await open()).rows).toHaveLength(10);
  const anew = { reset: true, direction: "tail", epoch, window: { minSeq: 1, maxSeq: 10, nextSeq: 11 } };
  expect(timeline.page({ direction: "after", cursor })).toMatchObject(anew);
  expect(timeline.page({ direction: "after", cursor: { epoch, seq: 12 } })).toMatchObject(anew);
  expect(timeline.page({ direction: "after", cursor: { epoch, seq: 10 } })).toMatchObject({
    reset: false,
    entries: [],
  });
});
