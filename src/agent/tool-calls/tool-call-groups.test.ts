import { expect, test } from "vitest";
import type { ToolCallDetail } from "@/protocol/tool-call-detail";
import type { StreamItem, ToolCallItem } from "@/session/timeline/stream-item";
import { prepareToolCallHistory, projectToolCallDetailLevel, type OverviewToolCallGroup } from "./tool-call-groups";

const timestamp = new Date(0);
const said = (id: string): StreamItem => ({ kind: "assistant_message", id, text: id, timestamp });

type Status = "running" | "completed";
function call(id: string, detail: ToolCallDetail, name = "x", status: Status = "completed"): ToolCallItem {
  const data = { provider: "claude", callId: id, name, detail, status, error: null };
  return { kind: "tool_call", id, timestamp, payload: { source: "agent", data } };
}
const shell = (id: string, name?: string, status?: Status) => call(id, { type: "shell", command: "ls" }, name, status);
const read = (id: string, filePath = id) => call(id, { type: "read", filePath });
const edit = (id: string, filePath = id) => call(id, { type: "edit", filePath });
const unknown = (id: string, name: string) => call(id, { type: "unknown", input: null, output: null }, name);

/** Projects streams onto one history, as a view does it. */
function overviewOf(tail: StreamItem[]) {
  const preparedHistory = prepareToolCallHistory("overview", tail);
  return (head: StreamItem[], isTurnActive = true) =>
    projectToolCallDetailLevel({ level: "overview", tail, head, preparedHistory, isTurnActive });
}

const ids = (items: { id: string }[]) => items.map(({ id }) => id);
const callsOf = (groups: ReadonlyMap<string, OverviewToolCallGroup>) =>
  Object.fromEntries([...groups].map(([id, { run }]) => [id, ids(run.calls)]));

const history = [said("hi"), read("A"), read("B"), edit("C"), said("so"), shell("D")];

test("runs of the history stand as one item each", () => {
  const shown = overviewOf(history)([], false);
  expect(ids(shown.tail)).toEqual(["hi", "A", "so", "D"]);
  expect(shown.tail[1]).toEqual({ ...edit("C"), id: "A" });
  expect(callsOf(shown.groupsByHostId)).toEqual({ A: ["A", "B", "C"], D: ["D"] });
  expect(shown.groupsByHostId.get("A")?.summary).toMatchObject({ editedFileCount: 1, readFileCount: 2 });
});

test("what streams continues the history's last run, and leaves the history's list alone", () => {
  const project = overviewOf(history);
  const head = [shell("E", "x", "running"), said("done"), shell("F")];
  const shown = project(head);
  expect(shown.tail).toBe(project([]).tail);
  expect(ids(shown.head)).toEqual(["done", "F"]);
  expect(callsOf(shown.historyGroupUpdatesByHostId)).toEqual({ D: ["D", "E"] });
  expect(callsOf(shown.groupsByHostId)).toEqual({ A: ["A", "B", "C"], D: ["D", "E"], F: ["F"] });
  expect(shown.groupsByHostId.get("D")).toMatchObject({ isLoading: true, run: { isSealed: true } });
  expect(shown.groupsByHostId.get("F")?.run.isSealed).toBe(false);
});

test("the history's last group is told anew only while it can still grow", () => {
  const project = overviewOf(history);
  expect(callsOf(project([], true).historyGroupUpdatesByHostId)).toEqual({ D: ["D"] });
  expect(project([], false).historyGroupUpdatesByHostId.size).toBe(0);
  expect(project([said("on")], true).historyGroupUpdatesByHostId.size).toBe(0);
});

test("while an answer streams, groups and their items stay the same objects", () => {
  const project = overviewOf(history);
  const calls = [said("first"), shell("E"), shell("F")];
  const before = project([...calls, said("a")]);
  const after = project([...calls, said("ab")]);
  expect(after.head[1]).toBe(before.head[1]);
  for (const [id, group] of before.groupsByHostId) expect(after.groupsByHostId.get(id)).toBe(group);
});

test("calls that steer the plan mode are hidden and split nothing; spoken words and plans end a run", () => {
  const plan = call("plan", { type: "plan", text: "1." });
  const steering = [
    unknown("exit", "ExitPlanMode"),
    call("wait", { type: "shell", command: "" }, "plan_approval", "running"),
  ];
  const tail = [
    read("A"),
    ...steering,
    read("B"),
    shell("say", "Speak "),
    read("C"),
    unknown("v", "mcp__voice__speak"),
    plan,
  ];
  expect(callsOf(overviewOf(tail)([]).groupsByHostId)).toEqual({ A: ["A", "B"], C: ["C", "v"] });
  const detailed = projectToolCallDetailLevel({
    level: "detailed",
    tail,
    head: [],
    preparedHistory: null,
    isTurnActive: true,
  });
  expect(ids(detailed.tail)).toEqual(["A", "B", "say", "C", "v", "plan"]);
  expect(detailed.groupsByHostId.size).toBe(0);
});

test("a run is summed up by what its calls did, each file once", () => {
  const run = [
    edit("1", "a"),
    edit("2", "a"),
    call("3", { type: "write", filePath: "b" }),
    read("4", "a"),
    shell("5"),
    unknown("6", "brave.web_search"),
    unknown("7", "websearch"),
    call("8", { type: "read", filePath: "c" }, "ruvak_memory"),
    unknown("9", "mcp__ruvak__list_agents"),
  ];
  expect(overviewOf(run)([]).groupsByHostId.get("1")?.summary).toEqual({
    editedFileCount: 2,
    readFileCount: 1,
    commandCount: 1,
    searchCount: 1,
    otherToolCount: 1,
    ruvakCallCount: 2,
  });
});
