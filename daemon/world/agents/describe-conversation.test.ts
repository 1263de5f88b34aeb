import { expect, test } from "vitest";
import type { AgentTimelineItem } from "../../../src/protocol/timeline-items.ts";
import type { AgentTimeline } from "./agent-timeline.ts";
import { describeConversation } from "./describe-conversation.ts";

const describe = (items: readonly AgentTimelineItem[]) => {
  const entries = items.map((item, index) => ({ item, seqStart: index + 1, seqEnd: index + 1 }));
  return describeConversation({ entries, epoch: "e" } as unknown as AgentTimeline, null, {}).attachment!.text;
};
const exchange = (index: number, answer: string): AgentTimelineItem[] => [
  { type: "user_message", text: `Question ${index} ${"why ".repeat(200)}`, messageId: `${index}` },
  { type: "assistant_message", text: answer, messageId: `a${index}` },
];

test("of a long conversation a fork gets the end, and from before what the person has said", () => {
  const text = describe(
    Array.from({ length: 60 }, (_, index) => exchange(index, `Answer ${index} ${"x".repeat(30_000)}`)).flat(),
  );
  expect(text.length).toBeLessThanOrEqual(200_000);
  expect(text).toMatch(/^User: Question 0 why/);
  expect(text.match(/Answer \d+/g)).toEqual(["Answer 56", "Answer 57", "Answer 58", "Answer 59"]);
  const [before, after] = text.split(/\[The conversation is longer[^\]]*\]/);
  expect(Math.max(...before!.split("\n\n").map(({ length }) => length))).toBe(500);
  expect(after).toContain("Question 57");

  const huge = describe(exchange(1, `${"x".repeat(300_000)} the end`));
  expect(huge.length).toBeLessThanOrEqual(200_000);
  expect(huge).toMatch(/^User: Question 1 .* the end$/s);
  expect(describe(exchange(1, "Yes."))).toMatch(/^User: Question 1 [^[]*\n\nAgent: Yes\.$/);
});
