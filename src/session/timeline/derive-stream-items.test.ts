/*
 * Checks how entries become the items of a conversation: what task lists tell, which calls are
 * shown, and which ids and objects stay the same. `told` wraps protocol items as numbered entries,
 * and `deriveStreamItems` turns those into items. What is derived is remembered by entry and by
 * list, so tests of sameness pass the same entries in a new array, while `derive` makes new
 * entries at each call.
 */
import { expect, test } from "vitest";
import type { AgentTimelineItem, TodoEntry } from "../../protocol/timeline-items.ts";
import type { ToolCallDetail } from "../../protocol/tool-call-detail.ts";
import { deriveStreamItems } from "./derive-stream-items.ts";
import type { TaskActivity } from "./stream-item.ts";
import type { TimelineEntry } from "./timeline-entry.ts";

/**
 * Numbers and times start anew at each call: the first item has number 1 and time 0, the second
 * number 2 and time 1.
 */
const told = (items: AgentTimelineItem[], provider = "codex"): TimelineEntry[] =>
  items.map((item, index) => ({
    item,
    provider,
    timestamp: new Date(index),
    runs: [{ startSeq: index + 1, endSeq: index + 1 }],
  }));
const derive = (items: AgentTimelineItem[], provider?: string) => deriveStreamItems(told(items, provider), "e");

/** "a b* c+": a is pending, b is in progress, c is done. */
function tasks(text: string): TodoEntry[] {
  // Splitting "" gives one empty word; without the filter an empty list would have a nameless
  // task.
  const words = text.split(" ").filter(Boolean);
  return words.map((word) => ({
    text: word.replace(/[*+]$/, ""),
    completed: word.endsWith("+"),
    status: word.endsWith("*") ? "in_progress" : "pending",
  }));
}

const created = (count: number): TaskActivity => ({ type: "created", count });
// Each row has the updates in order, then the activities of all items that result. Fewer
// activities than updates means that an update changed an item in place: "a" then "a b" leaves one
// item that says 2 were created.
test.each<[string, string[], TaskActivity[]]>([
  ["an empty first list", [""], []],
  [
    "what was started and done",
    ["a b c", "a+ b* c"],
    [created(3), { type: "completed", task: "a" }, { type: "started", task: "b" }],
  ],
  ["no news", ["a b*", "a b"], [created(2)]],
  ["a task added right after the list was made", ["a", "a b"], [created(2)]],
  ["a task added when it is done", ["a", "a b+"], [created(1), { type: "added", task: "b" }]],
  [
    "a task added later",
    ["a", "a*", "a* b"],
    [created(1), { type: "started", task: "a" }, { type: "added", task: "b" }],
  ],
  ["a list that starts anew", ["a", "", "b"], [created(1), created(1)]],
])("a task list tells of %s", (_, updates, activities) => {
  const items = derive(updates.map((update) => ({ type: "todo", items: tasks(update) })));
  expect(items.map((item) => item.kind === "todo_list" && item.activity)).toEqual(activities);
  // Also an update without news has to arrive: after "a b*" and "a b" there is one item, and it
  // holds the second list.
  const last = items.at(-1);
  expect(last?.kind === "todo_list" ? last.items : []).toEqual(tasks(updates.at(-1)!));
  // One update can add several items, as "a+ b* c" does, and these need different ids although
  // they come from one entry.
  expect(new Set(items.map(({ id }) => id)).size).toBe(items.length);
});

/**
 * The call id is "c" for every call made here, which the test of repeated calls relies on.
 */
function call(input: unknown, name = "Todo-Write"): AgentTimelineItem {
  const detail: ToolCallDetail = { type: "unknown", input: input as null, output: null };
  return { type: "tool_call", callId: "c", name, detail, status: "running", error: null };
}
const todo = { content: "Run tests", status: "completed", activeForm: "Running tests" };
// An unreadable list falls back to an ordinary call for codex but is hidden for claude, as is a
// single task.
test.each([
  ["a task list", "codex", call({ todos: [todo] }), ["todo_list"]],
  ["a plan", "codex", call({ plan: [{ step: "a" }, { step: " " }] }, "update_plan"), ["todo_list"]],
  ["an empty list", "codex", call({ todos: [] }), []],
  ["an unreadable list", "codex", call({ todos: [{ ...todo, status: "done" }] }), ["tool_call"]],
  ["Claude's unreadable list", "claude", call({ todos: [{ ...todo, status: "done" }] }), []],
  ["Claude's single task", "claude", call({ subject: "a" }, "TaskCreate"), []],
])("a call with %s is shown as %j", (_, provider, item, kinds) => {
  expect(derive([item], provider).map(({ kind }) => kind)).toEqual(kinds);
});

test("what did not change stays the same object, beside whatever else", () => {
  const entries = told([
    { type: "todo", items: tasks("a") },
    { type: "user_message", text: "Go", clientMessageId: "c" },
    { type: "todo", items: tasks("a+") },
    { type: "user_message", text: "Go", clientMessageId: "c" },
    { type: "assistant_message", text: " " },
  ]);
  const before = deriveStreamItems(entries, "e");
  // Both prompts claim the id "c"; the second, number 4, becomes "c:4". The blank answer follows a
  // task list, continues no text and gives no item.
  expect(new Set(before.map(({ id }) => id)).size).toBe(4);
  // The new array is not remembered as a list, so sameness has to come from what is kept for each
  // entry.
  const after = deriveStreamItems([...entries, ...told([{ type: "error", message: "" }])], "e");
  expect(after.slice(0, 3).every((item, index) => item === before[index])).toBe(true);
  expect(after.at(-1)).toMatchObject({ kind: "notification", message: "Unknown error" });
});

test("a task list of a later answer changes nothing of what an earlier one told", () => {
  const list = (text: string): AgentTimelineItem => ({ type: "todo", items: tasks(text) });
  // After the prompt the repeated "a+" tells nothing, "a" being open again makes a new list of 1,
  // and "a*" starts it: two items follow.
  const entries = told([list("a+"), { type: "user_message", text: "Again" }, list("a+"), list("a"), list("a*")]);
  const items = deriveStreamItems(entries, "e");
  expect(items[0]).toMatchObject({ items: tasks("a+"), timestamp: new Date(0) });
  expect(items.slice(2)).toMatchObject([{ activity: created(1) }, { activity: { type: "started" } }]);
});

test("calls that a host numbers anew in each turn are told apart, and stay the same while they go on", () => {
  const command = call(null, "shell");
  const entries = told([command, { type: "user_message", text: "Again" }, command]);
  const before = deriveStreamItems(entries, "e");
  // Without a turn id both calls would be "agent_tool_c", so the second, number 3, gets
  // "agent_tool_c:3".
  expect(new Set(before.map(({ id }) => id)).size).toBe(3);
  expect(deriveStreamItems([...entries], "e")[2]).toBe(before[2]);
  // A further report makes a new entry, but its first number is still 3, and so the id stays.
  const reported = { ...entries[2]!, runs: [{ startSeq: 3, endSeq: 4 }] };
  expect(deriveStreamItems([...entries.slice(0, 2), reported], "e")[2]?.id).toBe(before[2]?.id);
});

test("the end of a compaction is told where it began, however the entries came", () => {
  const entries = told([
    { type: "compaction", status: "loading", trigger: "auto" },
    { type: "error", message: "" },
    { type: "compaction", status: "completed", preTokens: 9 },
  ]);
  const items = deriveStreamItems(entries, "e");
  // The item at the start takes its trigger from the beginning and its tokens from the end.
  expect(items).toMatchObject([{ status: "completed", trigger: "auto", preTokens: 9 }, { kind: "notification" }]);
  expect(deriveStreamItems([...entries], "e")[0]).toBe(items[0]);

  // What a page tells whole is not the end of one that was cut off.
  const whole = { ...entries[2]!, runs: [{ startSeq: 4, endSeq: 5 }] };
  // With the numbers 4 to 5 it becomes an item of its own, and the first goes on loading.
  expect(deriveStreamItems([entries[0]!, whole], "e")).toMatchObject([{ status: "loading" }, { status: "completed" }]);
});
