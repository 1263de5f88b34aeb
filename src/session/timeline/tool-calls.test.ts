/*
 * Checks how two reports about one tool call become one: mergeToolCallReports settles outcome and
 * metadata, mergeToolCallDetail the detail. Each table row gives the earlier report, the later one
 * and the expected result, so swapping the first two columns makes a different case. The calls
 * that report builds share one detail, so the status rows differ in status and error alone.
 */
import { expect, test } from "vitest";
import type { ToolCallTimelineItem } from "../../protocol/timeline-items.ts";
import type { ToolCallDetail } from "../../protocol/tool-call-detail.ts";
import { mergeToolCallDetail, mergeToolCallReports } from "./tool-calls.ts";

type Status = ToolCallTimelineItem["status"];

/**
 * Also gives the expected error: when "completed" follows "failed", the later report brings null,
 * so "why" has to come from the held call.
 */
const errorOf = (status: Status) => (status === "failed" ? "why" : null);
function report(status: Status, metadata?: Record<string, number>) {
  const detail = { type: "shell", command: "ls" } as const;
  const call = { type: "tool_call", callId: "c", name: "shell", detail, status, error: errorOf(status), metadata };
  return call as ToolCallTimelineItem;
}

test.each<[Status, Status, Status]>([
  ["running", "canceled", "canceled"],
  ["completed", "running", "completed"],
  ["completed", "canceled", "completed"],
  ["canceled", "completed", "canceled"],
  ["completed", "failed", "failed"],
  ["failed", "completed", "failed"],
])("a call reported %s, then %s, is %s", (first, second, status) => {
  expect(mergeToolCallReports(report(first), report(second))).toMatchObject({ status, error: errorOf(status) });
});

const unknown = (input: unknown) => ({ type: "unknown", input, output: null }) as ToolCallDetail;
const shell: ToolCallDetail = { type: "shell", command: "ls", cwd: "/" };
const edit: ToolCallDetail = { type: "edit", filePath: "a" };
// Raw input is replaced, not blended: { a: 1 } then { b: 2 } gives { b: 2 }, while {} or null
// leaves { a: 1 } standing.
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

test("other metadata is added", () => {
  const merged = mergeToolCallReports(report("running", { a: 1 }), report("running", { b: 2 }));
  expect(merged.metadata).toEqual({ a: 1, b: 2 });
});
