/*
 * Checks what remains of the old lanes once a canonical list takes their place. Each table case
 * runs twice on the same input, with continuity and without, and compares the texts left in tail
 * and head. The sequence numbers carry the meaning: the table's list reaches to 10, so 9 is
 * covered by it and 11 came later. The last two tests look at ids, acknowledgements and the way
 * into the tail.
 */
import { expect, test } from "vitest";
import { flushHeadToTail } from "./apply-stream-event.ts";
import { replaceWithCanonicalStream } from "./canonical-replacement.ts";
import type { StreamItem, UserMessageItem } from "./stream-item.ts";
import { createUserMessage } from "./user-message.ts";

const timestamp = new Date(0);
/**
 * Without a number the item has no cursor at all, like a text or prompt whose place in the
 * timeline is unknown.
 */
const at = (seq?: number) => (seq === undefined ? { timestamp } : { timestamp, timelineCursor: { epoch: "e", seq } });
/**
 * Parts with the same message id also share the item id, which sets up the collisions that the
 * replacement must resolve.
 */
const says = (text: string, seq?: number, messageId?: string): StreamItem => {
  return { kind: "assistant_message", id: messageId ?? text, text, ...at(seq), ...(messageId && { messageId }) };
};
const prompt = (clientMessageId: string, seq?: number): UserMessageItem =>
  createUserMessage({ clientMessageId, text: clientMessageId, ...at(seq) });
/**
 * The id is the same for both states, so a running and a completed call are two states of one
 * item.
 */
const call = (status: "running" | "completed", seq: number): StreamItem => {
  const detail = { type: "shell", command: "ls" } as const;
  const data = { provider: "codex", callId: "call", name: "shell", status, error: null, detail };
  return { kind: "tool_call", id: "agent_tool_call", ...at(seq), payload: { source: "agent", data } };
};

function show(item: StreamItem): string {
  if (item.kind === "tool_call") return item.payload.data.status;
  return item.kind === "user_message" || item.kind === "assistant_message" ? item.text : item.kind;
}

interface Case {
  canonical?: StreamItem[];
  tail?: StreamItem[];
  head?: StreamItem[];
  /**
   * Client ids of prompts still being sent. They matter in the run without continuity; with it,
   * the prompt's own state decides.
   */
  sending?: string[];
  /** What is left of the tail and the head, with continuity and without. */
  on: [string[], string[]];
  anew: [string[], string[]];
}

// The canonical list reaches to 10.
test.each<[string, Case]>([
  ["a prompt on its way", { tail: [prompt("p")], sending: ["p"], on: [["p"], []], anew: [["p"], []] }],
  ["a prompt that was not echoed", { tail: [prompt("p")], on: [["p"], []], anew: [[], []] }],
  [
    "a prompt on its way below a text",
    { head: [says("a"), prompt("p")], sending: ["p"], on: [[], ["a", "p"]], anew: [[], ["p"]] },
  ],
  ["a later prompt", { tail: [prompt("p", 11)], on: [[], ["p"]], anew: [[], []] }],
  ["a prompt that the daemon no longer has", { tail: [prompt("p", 9)], on: [[], []], anew: [[], []] }],
  ["a text that the list lacks", { head: [says("a", 9)], on: [[], []], anew: [[], []] }],
  [
    "a later part of the last message",
    { canonical: [says("One", 10, "m")], head: [says(" two", 11, "m")], on: [[], ["One two"]], anew: [["One"], []] },
  ],
  [
    "the last message, longer",
    { canonical: [says("One", 10, "m")], head: [says("One two", 11, "m")], on: [[], ["One two"]], anew: [["One"], []] },
  ],
  [
    "a text without a place, longer",
    { canonical: [says("One", 10)], head: [says("One two")], on: [[], ["One"]], anew: [["One"], []] },
  ],
  [
    "another message that begins with the last one's text",
    {
      canonical: [says("One", 10, "m")],
      head: [says("One two", 11, "n")],
      on: [["One"], ["One two"]],
      anew: [["One"], []],
    },
  ],
  [
    "a call that ended later",
    {
      canonical: [call("running", 10)],
      head: [call("completed", 11)],
      on: [["completed"], []],
      anew: [["running"], []],
    },
  ],
])("%s", (_, { canonical = [], tail = [], head = [], sending = [], on, anew }) => {
  // The first run keeps continuity, the second does not.
  const [continued, restarted] = [true, false].map((preserveContinuity) => {
    const lanes = replaceWithCanonicalStream({
      canonical,
      previousTail: tail,
      previousHead: head,
      sendingClientMessageIds: sending,
      preserveContinuity,
      canonicalCoverage: { epoch: "e", endSeq: 10 },
    });
    return [lanes.tail.map(show), lanes.head.map(show)];
  });
  expect({ continued, restarted }).toEqual({ continued: on, restarted: anew });
});

/**
 * The text differs from the client id that a local prompt uses as its text, so the result shows
 * whose text was kept.
 */
const echoed = (id: string, seq: number) =>
  createUserMessage({ messageId: `m-${id}`, clientMessageId: id, text: "as heard", ...at(seq) });
// The two prompts start in different lanes and in the opposite order, "a" in the tail and "b" in
// the head. The list decides their order, and the acknowledgements follow it.
test("prompts found in the list take the daemon's id and place, and are acknowledged", () => {
  const { tail, head, acknowledgedClientMessageIds } = replaceWithCanonicalStream({
    canonical: [echoed("b", 1), says("Hi", 2), echoed("a", 3)],
    previousTail: [prompt("a")],
    previousHead: [prompt("b")],
    sendingClientMessageIds: ["a", "b"],
    preserveContinuity: false,
    canonicalCoverage: { epoch: "e", endSeq: 3 },
  });
  // Id and text stay local, while message id and cursor come from the echo.
  expect(tail).toMatchObject([{ id: "b", text: "b", messageId: "m-b", timelineCursor: { seq: 1 } }, {}, { id: "a" }]);
  // A matched prompt is taken out of what is held, so it does not appear a second time.
  expect(head).toEqual([]);
  expect(acknowledgedClientMessageIds).toEqual(["b", "a"]);
});

// The call stands between the two parts, so they cannot be joined into one text.
test("a later part of a message that is in the list keeps a place and an id of its own", () => {
  const { tail, head } = replaceWithCanonicalStream({
    canonical: [says("One", 9, "m"), call("running", 10)],
    previousTail: [],
    previousHead: [says("two", 11, "m")],
    sendingClientMessageIds: [],
    preserveContinuity: true,
    canonicalCoverage: { epoch: "e", endSeq: 10 },
  });
  // Flushing skips an item whose id the tail already has. If "two" had kept the id "m", it would
  // be missing here.
  expect(flushHeadToTail(tail, head).map(show)).toEqual(["One", "running", "two"]);
});
