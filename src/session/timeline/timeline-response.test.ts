/*
 * Checks what becomes of the held messages, the cursor and the side effects when a fetched page
 * arrives. `page` builds an answer of the daemon and `merge` hands it to
 * `processTimelineResponse`, over a start of messages 49 and 50 that a case can override. Message
 * texts are their sequence numbers, so the joined text shows what is held and in which order.
 * Nothing is kept between merges: a test with two steps passes the tail and cursor of the first on
 * to the second.
 */
import { expect, test } from "vitest";
import type { StreamItem } from "./stream-item.ts";
import type { TimelinePage } from "./timeline-page.ts";
import type { TimelineRange } from "./timeline-range.ts";
import { processTimelineResponse, type TimelineResponseInput } from "./timeline-response.ts";
import { createUserMessage } from "./user-message.ts";

const at = (seq: number, epoch = "e") => ({ epoch, seq });
const range = (startSeq: number, endSeq: number): TimelineRange => ({ epoch: "e", startSeq, endSeq });

/** Each entry is a message with its number as its text. */
function page(startSeq: number, endSeq: number, fields: Partial<TimelinePage> = {}): TimelinePage {
  // Read ahead of the spread because both cursors carry it too: a page of epoch "f" also begins
  // and ends in "f".
  const epoch = fields.epoch ?? "e";
  // `fields` comes last and wins over what follows from the numbers, so a page can lack its start
  // cursor and still have entries from 50 on. `page(1, 0)` has no entries, as its length is 0.
  return {
    requestId: "r",
    agentId: "a",
    agent: null,
    projection: "projected",
    direction: "tail",
    epoch,
    reset: false,
    staleCursor: false,
    gap: false,
    window: { minSeq: 1, maxSeq: 80, nextSeq: 81 },
    hasOlder: startSeq > 1,
    hasNewer: false,
    startCursor: at(startSeq, epoch),
    endCursor: at(endSeq, epoch),
    entries: Array.from({ length: endSeq - startSeq + 1 }, (_, index) => ({
      provider: "codex",
      item: { type: "assistant_message", text: `${startSeq + index} `, messageId: `${startSeq + index}` },
      timestamp: "2026-01-01T00:00:00Z",
      seqStart: startSeq + index,
      seqEnd: startSeq + index,
      sourceSeqRanges: [],
      collapsed: [],
    })),
    error: null,
    ...fields,
  };
}

/**
 * Matches what `page` makes of the same number. Another `messageId` turns it into a part of a
 * different message, while its text and place stay.
 */
function says(seq: number, messageId = `${seq}`): StreamItem {
  const timelineCursor = at(seq);
  return {
    kind: "assistant_message",
    id: `${seq}`,
    messageId,
    text: `${seq} `,
    timestamp: new Date(0),
    timelineCursor,
  };
}

function merge(payload: TimelinePage, input: Partial<TimelineResponseInput> = {}) {
  // A case that gives only another tail still has the cursor 49 to 50.
  return processTimelineResponse({
    payload,
    currentTail: [says(49), says(50)],
    currentHead: [],
    currentCursor: range(49, 50),
    isInitializing: false,
    hasActiveInitDeferred: false,
    initRequestDirection: "tail",
    sendingClientMessageIds: [],
    ...input,
  });
}
const textOf = ({ tail, head }: { tail: StreamItem[]; head: StreamItem[] }) =>
  [...tail, ...head].map((item) => ("text" in item ? item.text : item.kind)).join("");

const opening = { isInitializing: true, hasActiveInitDeferred: true };
const after = { direction: "after" } as const;
const before = { direction: "before" } as const;
/**
 * The default window ends at 80, past the pages in the table below. `window(41)` ends before the
 * held 50, which is how a page tells that the daemon has less than before.
 */
const window = (maxSeq: number) => ({ window: { minSeq: 1, maxSeq, nextSeq: maxSeq + 1 } });

// `held` is the span expected afterwards, and `gap` the number after which something must still be
// fetched. With 49 to 50 held, a page from 51 goes on directly, while one from 53 leaves 51 and 52
// open, so the end stays at 50 and the gap is 50. Likewise 47 to 48 reaches 49, but 45 to 46
// leaves out 47 and is dropped.
test.each<
  [string, TimelinePage, Partial<TimelineResponseInput>, { text: string; held: [number, number]; gap?: number }]
>([
  ["the newest page goes on", page(50, 52), {}, { text: "49 50 51 52 ", held: [49, 52] }],
  ["it lies beyond a hole", page(60, 61), {}, { text: "60 61 ", held: [60, 61] }],
  ["the daemon has less than before", page(40, 41, window(41)), {}, { text: "40 41 ", held: [40, 41] }],
  ["the first page of an agent", page(50, 51), opening, { text: "50 51 ", held: [50, 51], gap: 51 }],
  ["a reset", page(3, 4, { reset: true }), {}, { text: "3 4 ", held: [3, 4] }],
  ["a later page goes on", page(51, 52, after), {}, { text: "49 50 51 52 ", held: [49, 52] }],
  ["a later page that is held", page(49, 50, after), {}, { text: "49 50 ", held: [49, 50] }],
  ["a later page beyond a hole", page(53, 54, after), {}, { text: "49 50 ", held: [49, 50], gap: 50 }],
  [
    "a later page that overlaps and has no bounds",
    page(50, 52, { ...after, startCursor: null }),
    {},
    { text: "49 50 ", held: [49, 50], gap: 50 },
  ],
  ["a later page of another timeline", page(51, 52, { ...after, epoch: "f" }), {}, { text: "49 50 ", held: [49, 50] }],
  ["an older page", page(47, 48, before), {}, { text: "47 48 49 50 ", held: [47, 50] }],
  ["an older page before a hole", page(45, 46, before), {}, { text: "49 50 ", held: [49, 50] }],
])("%s", (_, payload, input, { text, held: [startSeq, endSeq], gap }) => {
  const merged = merge(payload, input);
  expect(textOf(merged)).toBe(text);
  expect(merged.cursor).toEqual(range(startSeq, endSeq));
  // The whole list is compared, so a case without `gap` also fails when a fetch is asked for
  // needlessly.
  expect(merged.sideEffects.map(({ cursor }) => cursor.endSeq)).toEqual(gap === undefined ? [] : [gap]);
});

test("a page with nothing new leaves all as it is, and still confirms what is being sent", () => {
  const prompts = ["a", "b"].map((id) => createUserMessage({ clientMessageId: id, text: id, timestamp: new Date(0) }));
  const [entry] = page(50, 50).entries;
  // Both entries keep number 50, which is held already. Their daemon ids, such as `m-a`, differ
  // from the client ids, and it is the client ids that are expected back as acknowledged.
  const entries = prompts.map(({ text, clientMessageId }) => {
    return { ...entry!, item: { type: "user_message" as const, text, clientMessageId, messageId: `m-${text}` } };
  });
  const payload = page(50, 50, { ...window(50), entries });
  const merged = merge(payload, { currentTail: prompts, sendingClientMessageIds: ["b"] });
  expect(merged).toMatchObject({ commit: "discard", acknowledgedClientMessageIds: ["b"], cursorChanged: false });
  // Compared by identity: an equal copy of the list would fail.
  expect(merged.tail).toBe(prompts);
});

test("whoever waits for a timeline hears of its page, not of one that has more to come", () => {
  // The second page has more to come, so the wait goes on. The fourth brings an error, which
  // rejects but still ends the initializing state. In the last nobody waits, so there is nothing
  // to resolve and only the state is cleared.
  const resolutions = [
    merge(page(50, 51), opening),
    merge(page(51, 52, { ...after, hasNewer: true }), { ...opening, initRequestDirection: "after" }),
    merge(page(51, 52, after), { ...opening, initRequestDirection: "after" }),
    merge(page(1, 0, { error: "No such agent" }), opening),
    merge(page(51, 52, after), { isInitializing: true }),
  ].map(({ initResolution, clearInitializing }) => [initResolution, clearInitializing]);
  expect(resolutions).toEqual([
    ["resolve", true],
    [null, false],
    ["resolve", true],
    ["reject", true],
    [null, true],
  ]);
});

test("a jump leaves a hole, which older pages fill from below", () => {
  // `mergeWindow` lets 1 to 2 stand apart from 49 to 50. Without it, a page that doesn't touch
  // what is held is dropped, as 45 to 46 is above.
  const jump = merge(page(1, 2, { ...before, mergeWindow: true }));
  expect(textOf(jump)).toBe("1 2 49 50 ");
  expect(jump.cursor).toEqual({ ...range(49, 50), retainedRanges: [{ startSeq: 1, endSeq: 2, hasOlder: false }] });
  // There is still something between them to be asked for.
  expect(jump.older).toBe("unchanged");

  // 3 follows 2 and 48 comes before 49, so three parts become one. This page says itself that
  // there are older entries, as it starts after 1; the part from 1 knows better, hence "none".
  const filled = merge(page(3, 48, before), { currentTail: jump.tail, currentCursor: jump.cursor! });
  expect(filled).toMatchObject({ cursor: range(1, 50), older: "none" });
  // 2 + 46 + 2 messages: none is lost or there twice.
  expect(filled.tail).toHaveLength(50);
});

test("a message that was cut between two pages is one again, and two that meet there stay two", () => {
  // The page brings message "48". A held piece with that same id joins it, which leaves one item;
  // one with the id "other" stays on its own.
  const lengths = ["48", "other"].map((id) => merge(page(48, 48, before), { currentTail: [says(49, id)] }).tail.length);
  expect(lengths).toEqual([1, 2]);
});

test("a task list that seemed new tells what it changed, once an older page has what came before", () => {
  const told = (seq: number, completed: boolean) => {
    const item = { type: "todo" as const, items: [{ text: "Test", completed }] };
    return { ...page(seq, seq).entries[0]!, item };
  };
  // The reset makes this page the start of the timeline, so the finished list at 50 has nothing
  // before it to be compared with.
  const newest = merge(page(50, 50, { reset: true, entries: [told(50, true)] }));
  const older = page(49, 49, { ...before, entries: [told(49, false)] });
  const { tail } = merge(older, { currentTail: newest.tail, currentCursor: newest.cursor! });
  expect(tail.map((item) => item.kind === "todo_list" && item.activity.type)).toEqual(["created", "completed"]);
  // The item moves from first to second place and its activity changes, yet it must keep its id.
  expect(tail[1]?.id).toBe(newest.tail[0]?.id);
});
