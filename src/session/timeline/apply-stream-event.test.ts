/*
 * Checks how events and locally sent prompts change an agent's tail and head. Small builders make
 * the events, a fold applies them in order from empty lanes, and each resulting item is turned
 * into a short string, so that an expectation reads like a transcript. One table covers content
 * and placement. The tests after it pass options, or look at ids, cursors, turns and list
 * identity, which the strings would hide.
 */
import { expect, test } from "vitest";
import type { AgentStreamEvent } from "../../protocol/stream-events.ts";
import type { AgentTimelineItem } from "../../protocol/timeline-items.ts";
import { applyStreamEvent } from "./apply-stream-event.ts";
import type { StreamItem, StreamLanes } from "./stream-item.ts";
import { appendSubmittedUserMessage } from "./submitted-prompts.ts";
import { createUserMessage } from "./user-message.ts";

const provider = "codex";
const item = (timelineItem: AgentTimelineItem, turnId?: string): AgentStreamEvent => {
  return { type: "timeline", provider, item: timelineItem, turnId };
};
const say = (text: string, messageId?: string) => item({ type: "assistant_message", text, messageId });
const think = (text: string) => item({ type: "reasoning", text });
/**
 * The message id comes from the text, so echoes of different texts count as different messages.
 * Without a client id the echo names no prompt of this client.
 */
const echo = (text: string, clientMessageId?: string) =>
  item({ type: "user_message", text, clientMessageId, messageId: `m-${text}` });
/**
 * With a turn id, the turn becomes part of the item's id: call "c" gives "agent_tool_c" alone, but
 * "agent_tool_turn:1/c" in turn "1".
 */
const call = (callId: string, status: "running" | "completed", turnId?: string) => {
  const detail = { type: "shell", command: "ls" } as const;
  return item({ type: "tool_call", callId, name: "shell", detail, status, error: null }, turnId);
};
const compact = (status: "loading" | "completed", trigger?: "auto") => item({ type: "compaction", status, trigger });
const completed: AgentStreamEvent = { type: "turn_completed", provider };
/**
 * Neither a timeline event nor the end of a turn, so a text in the head stays open when it
 * arrives.
 */
const asks: AgentStreamEvent = {
  type: "permission_resolved",
  provider,
  requestId: "r",
  resolution: { behavior: "allow" },
};

/** A prompt sent from here; it may follow any event. */
interface Prompt {
  prompt: string;
}

/**
 * Each step starts from the lanes that the one before it returned. The options reach the events,
 * not the prompts.
 */
function fold(steps: (AgentStreamEvent | Prompt)[], options: Partial<Parameters<typeof applyStreamEvent>[0]> = {}) {
  let lanes: StreamLanes = { tail: [], head: [] };
  for (const [index, step] of steps.entries()) {
    // One millisecond per step, so later steps carry later times.
    const timestamp = new Date(index);
    lanes =
      "prompt" in step
        ? appendSubmittedUserMessage({
            ...lanes,
            message: createUserMessage({ clientMessageId: step.prompt, text: step.prompt, timestamp }),
          })
        : applyStreamEvent({ ...lanes, event: step, timestamp, ...options });
  }
  return lanes;
}

/**
 * The dots mark a thought that is still loading, which tells an open thought from a settled one.
 */
function show(shown: StreamItem): string {
  if (shown.kind === "user_message") return `> ${shown.text}`;
  if (shown.kind === "assistant_message") return shown.text;
  if (shown.kind === "thought") return `(${shown.text}${shown.status === "loading" ? "..." : ""})`;
  if (shown.kind === "tool_call") return `${shown.payload.data.callId} ${shown.payload.data.status}`;
  return shown.kind === "notification" ? `! ${shown.message}` : `${shown.kind} ${JSON.stringify(shown)}`;
}
const showLanes = ({ tail, head }: StreamLanes) => [tail.map(show), head.map(show)];

// Each row holds a name, the steps, then the expected tail and head. In the echo row, "Hel" grows
// to "Hello" above prompt "b", the call flushes both into the tail and lands below them, and the
// echo then moves "b" to the end: "Hello", "c running", "> b".
test.each<[string, (AgentStreamEvent | Prompt)[], string[], string[]]>([
  ["a message grows in the head", [say("Hel"), say("lo\r\n")], [], ["Hello\n"]],
  ["an answer ends a thought", [think("Hm"), think("m"), say("Hi")], ["(Hmm)"], ["Hi"]],
  ["another message ends the first", [say("One", "a"), say("Two", "b")], ["One"], ["Two"]],
  ["a turn's end settles all", [think("Hm"), completed], ["(Hm)"], []],
  ["a settled message that is still last goes on", [say("Hel"), completed, say("lo")], [], ["Hello"]],
  ["after a call a new message starts", [say("Hel"), call("c", "running"), say("lo")], ["Hel", "c running"], ["lo"]],
  ["blanks alone start nothing", [say(" \n"), think(" ")], [], []],
  ["a question leaves the thought open", [think("Hm"), asks], [], ["(Hm...)"]],
  [
    "prompts stay below the text that goes on",
    [say("Hel"), { prompt: "b" }, { prompt: "c" }, say("lo")],
    [],
    ["Hello", "> b", "> c"],
  ],
  ["a prompt does not split a thought", [think("H"), { prompt: "b" }, think("m")], [], ["(Hm...)", "> b"]],
  [
    "an echo moves the prompt below what streamed before it",
    [say("Hel"), { prompt: "b" }, say("lo"), call("c", "running"), echo("b", "b")],
    ["Hello", "c running", "> b"],
    [],
  ],
  ["another client's prompt", [say("Hi"), echo("b", "other")], ["Hi", "> b"], []],
  ["an empty error", [item({ type: "error", message: "" })], ["! Unknown error"], []],
])("%s", (_, steps, tail, head) => {
  expect(showLanes(fold(steps))).toEqual([tail, head]);
});

// The same steps from the live source would let the text above the prompt grow, as in the table.
test("a fetched message does not go on above a prompt", () => {
  const lanes = fold([say("Hi"), { prompt: "b" }, say(" there")], { source: "canonical" });
  expect(showLanes(lanes)).toEqual([[], ["Hi", "> b", " there"]]);
});

// Inserting into the head skips the flush, so "Hi" stays there and the tail stays empty. The blank
// echo has no content and is not inserted.
test("without a baseline an echo settles nothing", () => {
  const lanes = fold([say("Hi"), echo("b"), echo(" ")], { unmatchedUserMessageInsert: "head" });
  expect(showLanes(lanes)).toEqual([[], ["Hi", "> b"]]);
});

test("an echo confirms the prompt, which keeps its id and what only this device knows, and takes its turn", () => {
  const { tail, head } = fold([{ prompt: "c" }]);
  const images = [
    { id: "i", mimeType: "image/png", storageType: "native-file" as const, storageKey: "/i", createdAt: 0 },
  ];
  const timelineCursor = { epoch: "e", seq: 4 };
  const event = item({ type: "user_message", text: "as sent", clientMessageId: "c", messageId: "m" }, "t");
  // The images are added by hand to stand for what the echo cannot carry; the merge has to keep
  // them.
  const lanes = { tail: tail.map((prompt) => ({ ...prompt, images }) as StreamItem), head };
  // Called directly, because the cursor belongs to this one event and the acknowledged ids are
  // part of what is checked.
  const result = applyStreamEvent({ ...lanes, event, timestamp: new Date(9), timelineCursor });
  expect(result.acknowledgedClientMessageIds).toEqual(["c"]);
  expect(result.tail).toEqual([{ ...lanes.tail[0], messageId: "m", timelineCursor, turnId: "t" }]);
});

// Both turns use call id "c". The completion for turn "1" arrives when the call of turn "2" is
// already last, so matching by call id alone, or by position, would complete the wrong one.
test("a late report of an earlier turn finds its call, and leaves the last item's turn alone", () => {
  const reports = [call("c", "running", "1"), call("c", "running", "2"), call("c", "completed", "1")];
  const { tail } = fold([...reports, call("c", "completed", "2")]);
  expect(tail.map(({ id, turnId }) => [id, turnId])).toEqual([
    ["agent_tool_turn:1/c", "1"],
    ["agent_tool_turn:2/c", "2"],
  ]);
  expect(tail.map(show)).toEqual(["c completed", "c completed"]);
});

// The number in each later id equals the segment's index in the whole list: "b" comes after two
// items, "c" after four.
test("segments of one message take ids of their own", () => {
  const { tail, head } = fold([
    say("a", "m"),
    call("c", "running"),
    say("b", "m"),
    call("d", "running"),
    say("c", "m"),
  ]);
  expect([...tail, ...head].map(({ id }) => id)).toEqual([
    "m",
    "agent_tool_c",
    "m:segment:2",
    "agent_tool_d",
    "m:segment:4",
  ]);
});

// The completing event has no trigger, so "auto" must survive from the loading marker. Compaction
// does not end the head, which is why "Hi" and "!" still join.
test("a compaction completes its marker in place, while a text streams", () => {
  const { tail, head } = fold([say("Hi"), compact("loading", "auto"), say("!"), compact("completed")]);
  expect(tail).toMatchObject([{ kind: "compaction", status: "completed", trigger: "auto" }]);
  expect(head.map(show)).toEqual(["Hi!"]);
});

// The echo in between keeps the plugin's item from being last, so the update has to find it by id.
// The new data is taken, the turn "2" is not.
test("a plugin's item is replaced in place and stays in its turn", () => {
  const plugin = { type: "plugin", id: "i", pluginId: "notes", kind: "note", version: 1 } as const;
  const { tail } = fold([item({ ...plugin, data: 1 }, "1"), echo("b"), item({ ...plugin, data: 2 }, "2")]);
  expect(tail).toMatchObject([{ id: "notes/i", pluginItemId: "i", itemKind: "note", data: 2, turnId: "1" }, {}]);
});

// The changed flags compare list references, so a copy with equal content would count as a change.
test("what an event does not change stays the very same list", () => {
  const before = fold([call("c", "completed"), say("Hi")]);
  const apply = (event: AgentStreamEvent) => applyStreamEvent({ ...before, event, timestamp: new Date(9) });
  expect(apply(say("!")).tail).toBe(before.tail);
  const untouched = apply(asks);
  expect(untouched.tail).toBe(before.tail);
  expect(untouched.head).toBe(before.head);
  expect(untouched).toMatchObject({ changedTail: false, changedHead: false });
});
