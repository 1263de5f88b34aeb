/*
 * Feeds ToolCalls with reports and questions in the shapes that agents send, and compares what
 * comes out. The first test measures how often a growing output is told. The next ones play short
 * sequences through report, request, forget and end, and check the whole list of told items. The
 * last ones look only at the item that request returns for the question. Time is faked throughout,
 * because news of a call whose status stays the same waits for a timer.
 */
import type { ToolCallUpdate } from "@agentclientprotocol/sdk";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { AgentTimelineItem } from "../../../src/protocol/timeline-items.ts";
import { ToolCalls } from "./tool-calls.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test("the more a tool has written, the less often that is told; its end is told at once", () => {
  const told: AgentTimelineItem[] = [];
  const calls = new ToolCalls(
    (item) => told.push(item),
    () => undefined,
  );
  let text = "";
  // Sends the whole text each time, since the content of a report replaces what was known before
  // instead of adding to it.
  function write(news: string, status?: "completed") {
    text += news;
    const content = [{ type: "content" as const, content: { type: "text" as const, text } }];
    calls.report({ toolCallId: "chatty", kind: "execute", title: "npm test", content, status });
  }
  // Ten writes a second, 500 characters each; gives how many items were told meanwhile.
  function writeFor(seconds: number): number {
    const { length } = told;
    for (let count = 0; count < seconds * 10; count += 1) {
      write("x".repeat(500));
      vi.advanceTimersByTime(100);
    }
    return told.length - length;
  }
  // The first report is told at once. The second holds about 1,000 characters and so waits some
  // 250 ms, and the waits after it grow only slowly, which leaves room for three in the second.
  expect(writeFor(1)).toBeGreaterThan(2);
  writeFor(10);
  // After eleven seconds there are 55,000 characters. A report with 50,000 of them rests for 200 +
  // 50,000 / 20 = 2,700 ms, so a minute has room for about 22.
  expect(writeFor(60)).toBeLessThan(25);
  // The changed status skips the wait and clears the timer that is still running, so the minute
  // after it must bring nothing more.
  write("done", "completed");
  const { length } = told;
  vi.advanceTimersByTime(60_000);
  expect(told).toHaveLength(length);
  expect(told.at(-1)).toMatchObject({ status: "completed", detail: { output: expect.stringMatching(/done$/) } });
});

const text = (words: string) => [{ type: "content" as const, content: { type: "text" as const, text: words } }];
/**
 * The cancelled one is missing from the list that is expected below.
 */
const todos = [
  { content: "Read", status: "completed" },
  { content: "Ask", status: "cancelled" },
];

// As three agents have told it.
test.each<[string, (calls: ToolCalls) => void, object[]]>([
  [
    "a plan, which its question shows until it is accepted",
    (calls) => {
      const plan = { toolCallId: "1", kind: "switch_mode", title: "Ready?", rawInput: { plan: "# Mend" } } as const;
      // An open plan is not told, and the question only sets a timer, so the completed report
      // brings the single item.
      calls.report({ ...plan, status: "pending" });
      calls.request({ ...plan, content: text("# Mend") });
      calls.report({ toolCallId: "1", status: "completed", title: "Left the planning mode" });
    },
    [{ status: "completed", detail: { type: "plan", text: "# Mend" }, metadata: { approved: true } }],
  ],
  [
    "a plan that only its question holds, and that is refused",
    (calls) => {
      const call = { toolCallId: "1", kind: "switch_mode", title: "Ready?" } as const;
      calls.report({ ...call, status: "pending", rawInput: {} });
      calls.report({ ...call, rawInput: { allowed: [] } });
      // What was reported before wins over a question's input, except where the question holds a
      // plan, as here.
      calls.request({ ...call, rawInput: { plan: "# Mend" } });
      calls.report({ toolCallId: "1", status: "failed" });
    },
    [{ status: "failed", detail: { type: "plan", text: "# Mend" }, metadata: { approved: false } }],
  ],
  [
    "a tool of the host's own",
    (calls) => calls.report({ toolCallId: "1", title: "ruvak_create_agent", rawInput: { title: "Look" } }),
    [{ name: "mcp__ruvak__create_agent", detail: { type: "plain_text", label: "Look" } }],
  ],
  [
    "a command that it says went well, and that ended with 3",
    (calls) => {
      calls.report({ toolCallId: "1", kind: "execute", status: "pending", rawInput: {} });
      // The call was only named until now, so this is the first that is told of it.
      calls.report({ toolCallId: "1", status: "in_progress", rawInput: { command: "npm test" } });
      // The exit code outweighs the reported status. The output loses its colour codes and the two
      // blanks before the line's end.
      calls.report({
        toolCallId: "1",
        status: "completed",
        content: text("\u001b[31mred\u001b[0m  \n"),
        rawOutput: { metadata: { exit: 3 } },
      });
    },
    [
      { status: "running", detail: { command: "npm test" } },
      { status: "failed", detail: { output: "red\n", exitCode: 3 }, error: "The command ended with exit code 3." },
    ],
  ],
  [
    "a command that a person had to allow, with its output as data",
    (calls) => {
      const rawInput = { command: ["/bin/bash", "-lc", "npm test"] };
      // "May I?" explains the call to the person and must not turn up as its output.
      calls.request({ toolCallId: "1", kind: "execute", status: "pending", content: text("May I?"), rawInput });
      calls.report({ toolCallId: "1", status: "completed", rawOutput: { formatted_output: "ok", exit_code: 0 } });
    },
    [{ status: "running" }, { status: "completed", detail: { command: "npm test", output: "ok" } }],
  ],
  [
    "a command that is explained before it runs",
    (calls) => {
      calls.report({ toolCallId: "1", kind: "execute", status: "pending", rawInput: {} });
      // The status is still pending from the report before, so the text is dropped as an
      // explanation and the output stays undefined.
      calls.report({ toolCallId: "1", rawInput: { command: "npm test" }, content: text("Run the tests") });
    },
    [{ status: "running", detail: { type: "shell", command: "npm test", output: undefined } }],
  ],
  [
    "nothing that turns out to be another agent's",
    (calls) => {
      const call = { toolCallId: "1", kind: "execute", rawInput: { command: "npm test" } } as const;
      calls.request(call, { mayBeOthers: true });
      calls.forget("1");
      // A call this short would have been told after little more than 200 ms, so a second shows
      // that forget has cleared its timer.
      vi.advanceTimersByTime(1000);
    },
    [],
  ],
  [
    "a file that is not there",
    (calls) =>
      calls.report({
        toolCallId: "1",
        kind: "read",
        status: "failed",
        locations: [{ path: "/a" }],
        content: text("No."),
      }),
    [{ status: "failed", detail: { type: "read", filePath: "/a", content: undefined }, error: "No." }],
  ],
  [
    "a list of tasks that is kept by a tool",
    (calls) => {
      calls.report({ toolCallId: "1", kind: "other", title: "todowrite", status: "pending", rawInput: {} });
      calls.report({ toolCallId: "1", status: "in_progress", rawInput: { todos } });
      // The tasks are the same as those told last, so neither this report nor the end tells them
      // again.
      calls.report({ toolCallId: "1", status: "completed", content: text("[…]") });
      calls.end("completed");
    },
    [{ type: "todo", items: [{ text: "Read", status: "completed", completed: true }] }],
  ],
])("tells of %s", (_what, act, expected) => {
  const told: AgentTimelineItem[] = [];
  act(
    new ToolCalls(
      (item) => told.push(item),
      () => undefined,
    ),
  );
  // The lists must be equally long, so an item too many fails as well, while fields that a row
  // leaves out are not compared.
  expect(told).toMatchObject(expected);
});

const change = (path: string, oldText: string | null, newText: string) => ({
  type: "diff" as const,
  path,
  oldText,
  newText,
});
/**
 * Each file starts with its path, a line with a single blank parts the two, and a file without an
 * old text has only added lines.
 */
const patch = "@@ /a\n-old\n+new\n \n@@ /b\n+all";

// A shell around a command is left out only where nothing is lost by it: a program at another
// path, or a script with arguments of its own, is shown in full. Input that fits no known form is
// shown as it came.
test.each<[what: string, call: Partial<ToolCallUpdate>, detail: object]>([
  [
    "a command of no kind",
    { rawInput: { command: ["bash", "-lc", "rm a"], cwd: "/w" } },
    { command: "rm a", cwd: "/w" },
  ],
  [
    "a program that only has a shell's name",
    { rawInput: { command: ["/tmp/sh", "-c", "ls"] } },
    { command: "/tmp/sh -c ls" },
  ],
  [
    "what a script is given",
    { rawInput: { command: ["sh", "-c", '"$@"', "_", "rm"] } },
    { command: `sh -c '"$@"' _ rm` },
  ],
  ["arguments that stand apart", { rawInput: { command: "git", args: ["push", "-f"] } }, { command: "git push -f" }],
  [
    "a search that runs a command",
    { kind: "search", rawInput: { command: "rg --pre sh a" } },
    { command: "rg --pre sh a" },
  ],
  ["a command by another name", { kind: "execute", rawInput: { script: "rm a" } }, { type: "unknown", input: "rm a" }],
  ["a tool of its own", { rawInput: { to: "Ana", sum: 3 } }, { type: "unknown", input: { to: "Ana", sum: 3 } }],
  ["a file", { kind: "read", locations: [{ path: "/a" }], rawInput: {} }, { type: "read", filePath: "/a" }],
  [
    "a change of several files",
    { content: [change("/a", "old", "new"), change("/b", null, "all")] },
    { unifiedDiff: patch },
  ],
])("a question shows %s", (_what, call, detail) => {
  const calls = new ToolCalls(
    () => {},
    () => undefined,
  );
  // No report came before, so the item rests on the question alone.
  expect(calls.request({ toolCallId: "1", title: "May I?", ...call }).detail).toMatchObject(detail);
});
