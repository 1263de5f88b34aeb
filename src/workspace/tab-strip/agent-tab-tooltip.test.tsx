/*
 * Checks where the wording of an activity label changes, and how titles around the limit of 80
 * UTF-16 units are cut.
 */
import { expect, test } from "vitest";
import "@/ui/register-themes";
import { formatAgentTooltipActivity, formatAgentTooltipTitle } from "./agent-tab-tooltip";

const MINUTE = 60_000;
const now = new Date(2026, 2, 12, 12).getTime();

test.each([
  [MINUTE - 1, "just now"],
  [MINUTE, "1m ago"],
  [49 * 60 * MINUTE, "2d ago"],
  [7 * 24 * 60 * MINUTE, "Mar 5"],
])("an agent that was active %i ms ago", (age, label) => {
  expect(formatAgentTooltipActivity(new Date(now - age), now).label).toBe(label);
});

test("a long title is cut, but no character in it", () => {
  expect(formatAgentTooltipTitle("a".repeat(80))).toHaveLength(80);
  expect(formatAgentTooltipTitle(`${"a".repeat(77)} ${"b".repeat(9)}`)).toBe(`${"a".repeat(77)} b…`);
  // The cut after 79 units falls between the emoji's two halves, so the first half is dropped too.
  expect(formatAgentTooltipTitle(`${"a".repeat(78)}🎉 done`)).toBe(`${"a".repeat(78)}…`);
});
