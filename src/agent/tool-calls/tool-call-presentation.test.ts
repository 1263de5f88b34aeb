/*
 * Pins down what the row of a tool call says: its name, summary and icon, its error, the file it
 * offers, whether its details can be opened, and the outcome of a plan. The cases are partial
 * calls that one helper completes, so each spells out only what it is about. The resolver passed
 * in gives icon names, not components, so a case can compare strings and draws nothing.
 */
import { expect, test } from "vitest";
import type { ToolCallDetail } from "@/protocol/tool-call-detail";
import { resolveToolCallIconName } from "./tool-call-icon-name";
import { buildToolCallPresentation, type ToolCallPresentationInput } from "./tool-call-presentation";

type Call = Partial<ToolCallPresentationInput<string>>;

const nothing: ToolCallDetail = { type: "unknown", input: null, output: null };
/**
 * The case is spread last, so a key that it sets to undefined replaces the default: with detail
 * set to undefined the call has no detail at all.
 */
const present = (call: Call) =>
  buildToolCallPresentation({
    toolName: "x",
    status: "completed",
    error: null,
    detail: nothing,
    resolveIcon: resolveToolCallIconName,
    ...call,
  });
const named = (toolName: string, detail: ToolCallDetail | undefined = nothing): Call => ({ toolName, detail });
const read = (filePath: string, cwd: string): Call => ({ cwd, detail: { type: "read", filePath } });

// The file under /repository keeps its full path with the folder /repo: a folder has to match by
// whole segments, not by its first letters. The name constructor is one that plain objects
// inherit, so a bare lookup by name in an object literal would find a function there.
test.each<[call: Call, name: string, summary: string | undefined, icon: string]>([
  [read("/repo/src/a.txt", "/repo/"), "Read", "src/a.txt", "eye"],
  [read("/repo", "/repo"), "Read", ".", "eye"],
  [read("C:\\repo\\src\\a.txt", "C:\\repo"), "Read", "src/a.txt", "eye"],
  [read("/repository/a.txt", "/repo"), "Read", "/repository/a.txt", "eye"],
  [named("read_file"), "Read file", undefined, "wrench"],
  [named(" TodoWrite "), "Todowrite", undefined, "wrench"],
  [named("web-search", undefined), "Web search", undefined, "wrench"],
  [named("constructor", undefined), "Constructor", undefined, "wrench"],
  [named("mcp__ruvak__list_agents"), "List agents", undefined, "ruvak"],
  [named("Ruvak_dev.create_agent"), "Create agent", undefined, "ruvak"],
  [named("mcp__github__create_issue"), "mcp__github__create_issue", undefined, "wrench"],
  [named("ruvak.speak"), "ruvak.speak", undefined, "wrench"],
  [named("thinking"), "Thinking", undefined, "brain"],
  [named("thinking", { type: "plain_text", icon: "sparkles" }), "Thinking", undefined, "sparkles"],
  [named("terminal", { type: "shell", command: "ls" }), "Terminal", "ls", "square_terminal"],
  [named("x", { type: "sub_agent", subAgentType: "", log: "" }), "Task", undefined, "bot"],
  [{ ...named("Task"), metadata: { subAgentActivity: "Reading files" } }, "Task", "Reading files", "bot"],
])("%j is shown as %s, %s, with the icon %s", (call, displayName, summary, icon) => {
  const shown = present(call);
  expect(shown).toMatchObject({ displayName, icon });
  expect(shown.summary).toBe(summary);
});

test("a row gets no more of a huge command than fits into it", () => {
  const command = "ab cd ".repeat(500_000);
  expect(present({ detail: { type: "shell", command } }).summary!.length).toBeLessThan(2000);
});

// Content that is text is taken out of its object, another object is printed as JSON indented by
// two spaces, and a completed call shows no error even if one came with it.
test.each<[call: Call, error: string | undefined]>([
  [{ status: "failed", error: "boom" }, "boom"],
  [{ status: "failed", error: { content: "boom" } }, "boom"],
  [{ status: "failed", error: { message: "gone" } }, '{\n  "message": "gone"\n}'],
  [{ status: "completed", error: "boom" }, undefined],
])("%j says as its error: %s", (call, errorText) => {
  expect(present(call).errorText).toBe(errorText);
});

// The value of an option is not taken for a file: the 20 after -n is passed over. Where the words
// alone do not settle on one file, as with two names, a pipe, a variable or the dash for standard
// input, the answer is null.
test.each<[command: string, file: string | null]>([
  ["cat notes.txt", "notes.txt"],
  ["head -n 20 notes.txt", "notes.txt"],
  ["tail -f -n 5 app.log", "app.log"],
  ["cat", null],
  ["cat -", null],
  ["cat a.txt b.txt", null],
  ["cat notes.txt | head", null],
  ["cat $FILE", null],
  ["rm notes.txt", null],
])("%s offers the file %s", (command, file) => {
  expect(present({ detail: { type: "shell", command } }).openFilePath).toBe(file);
});

test("details are awaited while a call runs and has said nothing yet", () => {
  const running = { status: "running" as const };
  const awaiting = { isLoadingDetails: true, hasDetails: false, canOpenDetails: true };
  expect(present({ ...running, detail: { type: "read", filePath: "" } })).toMatchObject(awaiting);
  expect(present({ status: "executing", detail: undefined })).toMatchObject(awaiting);
  const known = { isLoadingDetails: false, hasDetails: true, canOpenDetails: true };
  expect(present({ ...running, detail: { type: "read", filePath: "a" } })).toMatchObject(known);
  // A count of 0 is something said, while the blank text and the empty object in the next case are
  // not: being falsy does not decide it.
  expect(present({ ...running, detail: { type: "unknown", input: { count: 0 }, output: null } })).toMatchObject(known);
  expect(present({ detail: { type: "unknown", input: [" ", {}], output: "" } }).canOpenDetails).toBe(false);
});

// A cancellation outweighs an approval, and a known approval or rejection outweighs the status.
test.each<[status: "running" | "completed" | "canceled", approved: boolean | undefined, outcome: string | undefined]>([
  ["canceled", true, "canceled"],
  ["running", true, "approved"],
  ["completed", false, "rejected"],
  ["running", undefined, "pending"],
  ["completed", undefined, undefined],
])("a plan that is %s, approved: %s, counts as %s", (status, approved, outcome) => {
  expect(present({ status, detail: { type: "plan", text: "1." }, metadata: { approved } }).planOutcome).toBe(outcome);
});
