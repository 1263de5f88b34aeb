/*
 * Checks the schedule helpers that work without a daemon: cron parsing, the conversion between
 * intervals and form cadences, preset lookup and titles. The tables pin down edge values more than
 * ordinary ones.
 */
import { expect, test } from "vitest";
import { parseCronExpression, validateCronExpression } from "./cron-expression.ts";
import {
  everyMsToParts,
  normalizeScheduleFormCadence,
  partsToEveryMs,
  resolveCronPresetId,
} from "./schedule-cadence.ts";
import { resolveScheduleTitle } from "./schedule-words.ts";

test.each([
  ["5/10", [5]],
  ["*/15", [0, 15, 30, 45]],
  ["10-20/5,3", [3, 10, 15, 20]],
])("minute %s is %j", (minute, allowed) => {
  const { matches } = parseCronExpression(`${minute} * * * *`).minute;
  // Tries 0 to 60, one more than the last minute, so a matcher that lets 60 through fails as well.
  expect(Array.from({ length: 61 }, (_, value) => value).filter(matches)).toEqual(allowed);
});

test("what is wrong reads differently in a log", () => {
  expect(validateCronExpression("60 * * * *")).toBe("Invalid cron minute value");
  expect(validateCronExpression("")).toBe("Cron expressions must have 5 fields");
});

const minutes = (count: number) => count * 60_000;

test.each([
  [minutes(1), "* * * * *"],
  [minutes(1.5), "*/2 * * * *"],
  [minutes(90), "*/59 * * * *"],
  [minutes(60), "0 * * * *"],
  [minutes(36 * 60), "0 */23 * * *"],
  [minutes(24 * 60), "0 9 * * *"],
  [minutes(48 * 60), "0 9 */2 * *"],
])("an interval of %i ms", (everyMs, expression) => {
  const cadence = { type: "cron", expression, timezone: "UTC" };
  expect(normalizeScheduleFormCadence({ type: "every", everyMs }, "UTC")).toEqual(cadence);
});

test("intervals out of the ordinary", () => {
  for (const ms of [0, -5, NaN]) expect(everyMsToParts(ms)).toEqual({ value: 1, unit: "hours" });
  expect(everyMsToParts(20_000)).toEqual({ value: 1, unit: "minutes" });
  // 2.4 hours rounds to 2, NaN counts as one day, and -3 is raised to one minute.
  expect([partsToEveryMs(2.4, "hours"), partsToEveryMs(NaN, "days"), partsToEveryMs(-3, "minutes")]).toEqual([
    minutes(120),
    minutes(24 * 60),
    minutes(1),
  ]);
});

test("a preset is known by its exact text", () => {
  expect(resolveCronPresetId({ expression: " 0 9 * * 1-5 " })).toBe("weekdays-9");
  expect(resolveCronPresetId({ expression: "0  9 * * 1-5" })).toBe("custom");
});

test("a schedule is called by what there is of it", () => {
  const config = { provider: "scripted", cwd: "/", title: " Tidy up " };
  const newAgent = { type: "new-agent" as const, config };
  const agent = { type: "agent" as const, agentId: "" };
  // The first line is blank and is skipped, so the title comes from the second, trimmed.
  const prompt = " \n  Fix the tests \nall";
  expect(resolveScheduleTitle({ name: " ", prompt, target: newAgent })).toBe("Tidy up");
  expect(resolveScheduleTitle({ name: null, prompt, target: agent })).toBe("Fix the tests");
  expect(resolveScheduleTitle({ name: null, prompt: " ", target: agent })).toBe("Untitled heartbeat");
});
