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
  function write(news: string, status?: "completed") {
    text += news;
    const content = [{ type: "content" as const, content: { type: "text" as const, text } }];
    calls.report({ toolCallId: "chatty", kind: "execute", title: "npm test", content, status });
  }
  function writeFor(seconds: number): number {
    const { length } = told;
    for (let count = 0; count < seconds * 10; count += 1) {
      write("x".repeat(500));
      vi.advanceTimersByTime(100);
    }
    return told.length - length;
  }
  expect(writeFor(1)).toBeGreaterThan(2);
  writeFor(10);
  expect(writeFor(60)).toBeLessThan(25);
  write("done", "completed");
  const { length } = told;
  vi.advanceTimersByTime(60_000);
  expect(told).toHaveLength(length);
  expect(told.at(-1)).toMatchObject({ status: "completed", detail: { output: expect.stringMatching(/done$/) } });
});

const text = (words: string) => [{ type: "content" as const, content: { type: "text" as const, text: words } }];
const todos = [{ content: "Read", status: "completed" }];

// As three agents have told it.
test.each<[string, (calls: ToolCalls) => void, object[]]>([
  [
    "a command that it says went well, and that ended with 3",
    (calls) => {
      calls.report({ toolCallId: "1", kind: "execute", status: "pending", rawInput: {} });
      calls.report({ toolCallId: "1", status: "in_progress", rawInput: { command: "npm test" } });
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
      calls.request({ toolCallId: "1", kind: "execute", status: "pending", content: text("May I?"), rawInput });
      calls.report({ toolCallId: "1", status: "completed", rawOutput: { formatted_output: "ok", exit_code: 0 } });
    },
    [{ status: "running" }, { status: "completed", detail: { command: "npm test", output: "ok" } }],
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
  expect(told).toMatchObject(expected);
});
