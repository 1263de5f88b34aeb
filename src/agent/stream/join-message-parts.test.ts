/*
 * Tests joinMessageParts on conversations written as short strings. toItem makes an item of each
 * word, and show writes the joined items back, so a table row reads as tail and head before, then
 * tail and head after. The last test compares objects by identity, because unchanged texts and
 * lists must stay the same ones between calls.
 */
import { expect, test } from "vitest";
import type { StreamItem } from "@/session/timeline/stream-item";
import { joinMessageParts } from "./join-message-parts";

const timestamp = new Date(0);
/**
 * It runs on through all lists, so no two items share an id.
 */
let count = 0;

/** "a:one" is a part of the message a, ":one" one without an id, "~one" a thought, ">one" a prompt, "?one" one on its way, "#one" one that begins a turn, "%" a compaction, "=" a plugin's. */
function toItem(line: string): StreamItem {
  const id = String((count += 1));
  const [messageId = "", text = ""] = line.split(":");
  const timelineCursor = { epoch: "e", seq: count };
  if (/^[>?#]/.test(line)) {
    // A "#" prompt has a turn of its own, the others share "t" with the texts. That decides
    // whether a text with prompts below it may still grow: with ">p" it moves to the head, with
    // "#p" it stays in the tail.
    const turnId = line.startsWith("#") ? `t${id}` : "t";
    // Without a cursor or message id, a "?" prompt counts as not yet taken up by the host.
    return { kind: "user_message", id, timestamp, text: line, turnId, ...(line[0] !== "?" && { timelineCursor }) };
  }
  if (line.startsWith("~"))
    return { kind: "thought", id, timestamp, turnId: "t", text: line.slice(1), status: "ready" };
  if (line === "%") return { kind: "compaction", id, timestamp, turnId: "t", status: "completed" };
  // It has no turnId, so alone below a text it does not hold that text in the head.
  if (line === "=")
    return { kind: "plugin", id, timestamp, pluginId: "p", pluginItemId: id, itemKind: "k", version: 1, data: null };
  if (line === "!") return { kind: "notification", id, timestamp, sourceType: "error", level: "error", message: "" };
  // An empty id is left out; whether such a text goes on then depends on its turn and on prompts
  // in between.
  return { kind: "assistant_message", id, timestamp, turnId: "t", text, ...(messageId && { messageId }) };
}
/**
 * Splitting "" gives one empty word; the filter makes it an empty lane.
 */
const list = (lines: string) => lines.split(" ").filter(Boolean).map(toItem);
const signs: Partial<Record<StreamItem["kind"], string>> = { compaction: "%", plugin: "=" };
const show = (items: StreamItem[]) =>
  items.map((item) => ("text" in item ? item.text : (signs[item.kind] ?? "!"))).join(" ");

// In "a prompt while it streams", "a:two" completes "a:one" from the tail. The joined text leaves
// the tail with the prompt below it, so the tail keeps ">go" and the head becomes "onetwo >p".
test.each([
  ["a prompt in the middle of a message", ">go a:one >p a:two a:three !", "", ">go onetwothree >p !", ""],
  ["a prompt while it streams", ">go a:one >p", "a:two", ">go", "onetwo >p"],
  ["a prompt that is on its way", ">go", "a:one ?p", ">go", "one ?p"],
  ["a prompt that the agent has yet to read", ">go a:one >p", "", ">go", "one >p"],
  ["a prompt that begins a turn", ">go a:one #p", "", ">go one #p", ""],
  ["a prompt between two messages", "a:one >p b:two !", "", "one >p two !", ""],
  ["a prompt where messages have no ids", ":one >p", ":two", "", "one >p two"],
  ["the end of a tool call in the middle of a text", ":one :two ~three", "~four", "onetwo", "threefour"],
  ["a compaction in the middle of a message", ">go a:one % a:two !", "", ">go % onetwo !", ""],
  ["a compaction while it streams", ">go a:one % >p", "a:two", ">go %", "onetwo >p"],
  ["a compaction between two messages", "a:one % b:two !", "", "one % two !", ""],
  ["a plugin's item in the middle of a message", ">go a:one = a:two !", "", ">go onetwo = !", ""],
  ["a plugin's item after a message", ">go a:one =", "", ">go one =", ""],
  ["a plugin's item while a message streams", ">go a:one =", "a:two", ">go", "onetwo ="],
  ["something else between two parts", "a:one !", "a:two", "one !", "two"],
])("%s", (_, tail, head, joinedTail, joinedHead) => {
  const joined = joinMessageParts({ tail: list(tail), head: list(head) });
  expect([show(joined.tail), show(joined.head)]).toEqual([joinedTail, joinedHead]);
});

test("a word renews one item, and what is whole stays the same", () => {
  const tail = list("! >go a:one >p");
  // Two states of one growing message, each joined to the same tail array.
  const [first, second] = ["a:two", "a:two-three"].map((line) => joinMessageParts({ tail, head: list(line) }));
  expect(second!.tail).toBe(first!.tail);
  // The joined text keeps the id of its first part, though its newer part is replaced with each
  // word.
  expect(second!.head[0]!.id).toBe(tail[2]!.id);
  expect(second!.head[1]).toBe(first!.head[1]);

  const whole = { tail: list("a:one !"), head: list("b:two") };
  const joined = joinMessageParts(whole);
  expect(joined.tail).toBe(whole.tail);
  expect(joined.head).toBe(whole.head);

  // The text first stands in the head, since the prompt of its own turn lets it grow; the "!" then
  // settles it in the tail. The array is new, but the parts are not, so the joined object must be
  // the same.
  const parts = list("a:one >p a:two");
  const [before, after] = [parts, [...parts, ...list("!")]].map((items) => joinMessageParts({ tail: items, head: [] }));
  expect(after!.tail[0]).toBe([...before!.tail, ...before!.head][0]);
});
