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
