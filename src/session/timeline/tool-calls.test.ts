import { expect, test } from "vitest";
import type { ToolCallTimelineItem } from "../../protocol/timeline-items.ts";
import type { ToolCallDetail } from "../../protocol/tool-call-detail.ts";
import type { StreamItem } from "./stream-item.ts";
import { mergeToolCallDetail, reduceTimelineToolCall } from "./tool-calls.ts";

type Status = ToolCallTimelineItem["status"];

function report(status: Status, error: string | null = null, call: Partial<ToolCallTimelineItem> = {}) {
  const detail = { type: "shell", command: "ls" } as const;
  return { type: "tool_call", callId: "c", name: "shell", detail, status, error, ...call } as ToolCallTimelineItem;
}
const fold = (reports: ToolCallTimelineItem[], provider = "codex") =>
  reports.reduce(
    (items: StreamItem[], call, index) => reduceTimelineToolCall(items, provider, call, { timestamp: new Date(index) }),
    [],
  );

const errorOf = (status: Status) => (status === "failed" ? "why" : null);
test.each<[Status, Status, Status]>([
  ["running", "canceled", "canceled"],
  ["completed", "running", "completed"],
  ["completed", "canceled", "completed"],
  ["canceled", "completed", "canceled"],
  ["completed", "failed", "failed"],
  ["failed", "completed", "failed"],
])("a call reported %s, then %s, is %s", (first, second, merged) => {
  const items = fold([report(first, errorOf(first)), report(second, errorOf(second))]);
  expect(items).toMatchObject([{ payload: { data: { status: merged, error: errorOf(merged) } } }]);
});

const unknown = (input: unknown): ToolCallDetail => ({ type: "unknown", input, output: null });
const shell: ToolCallDetail = { type: "shell", command: "ls", cwd: "/" };
const edit: ToolCallDetail = { type: "edit", filePath: "a" };
test.each<[ToolCallDetail, ToolCallDetail, ToolCallDetail]>([
  [unknown({ a: 1 }), unknown(null), unknown({ a: 1 })],
  [unknown({ a: 1 }), unknown({}), unknown({ a: 1 })],
  [unknown({ a: 1 }), unknown({ b: 2 }), unknown({ b: 2 })],
  [unknown("a"), unknown("b"), unknown("b")],
  [shell, unknown({ a: 1 }), shell],
  [unknown({ a: 1 }), shell, shell],
  [shell, edit, edit],
  [shell, { type: "shell", command: "ls", output: "b" }, { ...shell, output: "b" }],
])("%j, then %j, is %j", (current, incoming, merged) => {
  expect(mergeToolCallDetail(current, incoming)).toEqual(merged);
});

test("a repeated report changes nothing; other metadata is added", () => {
  const call = report("running", null, { metadata: { a: 1 } });
  const items = fold([call]);
  const again = (metadata?: Record<string, unknown>) =>
    reduceTimelineToolCall(items, "codex", { ...call, metadata }, { timestamp: new Date(9) });
  expect(again({ a: 1 })).toBe(items);
  expect(again({ b: 2 })).toMatchObject([{ payload: { data: { metadata: { a: 1, b: 2 } } } }]);
});

const todos = (input: unknown, name = "Todo-Write") => report("running", null, { name, detail: unknown(input) });
const todo = { content: "Run tests", status: "completed", activeForm: "Running tests" };
test.each([
  ["a task list", "codex", todos({ todos: [todo] }), ["todo_list"]],
  ["a plan", "codex", todos({ plan: [{ step: "a" }, { step: " " }] }, "update_plan"), ["todo_list"]],
  ["an empty list", "codex", todos({ todos: [] }), []],
  ["an unreadable list", "codex", todos({ todos: [{ ...todo, status: "done" }] }), ["tool_call"]],
  ["Claude's unreadable list", "claude", todos({ todos: [{ ...todo, status: "done" }] }), []],
  ["Claude's single task", "claude", todos({ subject: "a" }, "TaskCreate"), []],
])("%s is shown as %j", (_, provider, call, kinds) => {
  expect(fold([call], provider).map(({ kind }) => kind)).toEqual(kinds);
});
