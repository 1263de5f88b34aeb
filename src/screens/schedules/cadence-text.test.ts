/*
 * Pins down how cadences are put into words and how cron expressions are refused, using the real
 * translations instead of stubs. Each table row pairs an input with the exact text it must give,
 * so a change to a translation or to the parser shows up here.
 */
import { expect, test } from "vitest";
import { i18n } from "@/i18n/i18n";
import { formatCadence, validateCron } from "./cadence-text";

/**
 * Without a timezone, a phrase that names a time ends in UTC; hourly and minute phrases name no
 * zone. Leading zeros and the order of weekdays make no difference: "00" reads as 0, and "6,0" is
 * still the weekend.
 */
const descriptions: [expression: string, timezone: string | undefined, text: string][] = [
  ["* * * * *", undefined, "Every minute"],
  ["00 * * * *", undefined, "Every hour"],
  ["5 * * * *", undefined, "Every hour at :05"],
  ["0 09 * * *", undefined, "Daily at 09:00 UTC"],
  ["0 9 * * 1-5", "Europe/Berlin", "Weekdays at 09:00 Europe/Berlin"],
  ["15 18 * * 6,0", "UTC", "Weekends at 18:15 UTC"],
  ["0 9 * * 0", "UTC", "Sundays at 09:00 UTC"],
];
/**
 * All of these are valid but have no phrase, so the expression itself must come back unchanged.
 */
const undescribed = ["*/5 * * * *", "0 9 1 * *", "0 * * * 1", "0 9 * * 1,3", "0 9-17 * * *"];

test("an expression in words, or as it is", () => {
  for (const [expression, timezone, text] of descriptions) {
    expect(formatCadence({ type: "cron", expression, timezone }, i18n.t)).toBe(text);
  }
  for (const expression of undescribed) expect(formatCadence({ type: "cron", expression }, i18n.t)).toBe(expression);
});

// Units grow only when they divide evenly: 90 minutes stay minutes, and 36 hours stay hours. A
// part of a minute is rounded, so 1.5 gives 2.
test.each([
  [1, "Every 1 minute"],
  [1.5, "Every 2 minutes"],
  [90, "Every 90 minutes"],
  [60, "Every 1 hour"],
  [36 * 60, "Every 36 hours"],
  [24 * 60, "Every 1 day"],
  [48 * 60, "Every 2 days"],
])("an interval of %d minutes", (minutes, text) => {
  expect(formatCadence({ type: "every", everyMs: minutes * 60_000 }, i18n.t)).toBe(text);
});

// Where two parts are wrong, one message wins: "x * * * 9" names the minute, the earlier field,
// and "MON/0" names the step before the value. The last row shows that outer spaces and leading
// zeros are accepted.
test.each([
  ["", "Enter a cron expression"],
  ["* * * *", "Cron expressions must have 5 fields"],
  ["* * * * * *", "Cron expressions must have 5 fields"],
  ["60 * * * *", "Invalid minute value"],
  ["*/0 * * * *", "Invalid minute step"],
  ["*/05 * * * *", "Invalid minute step"],
  ["*/ * * * *", "Invalid minute step"],
  ["1/2/3 * * * *", "Invalid minute step"],
  ["/5 * * * *", "Invalid minute value"],
  ["1-2-3 * * * *", "Invalid minute value"],
  ["-1 * * * *", "Invalid minute value"],
  ["5-1 * * * *", "Invalid minute range"],
  ["1,,2 * * * *", "Invalid minute field"],
  ["* 24 * * *", "Invalid hour value"],
  ["* * 0 * *", "Invalid day-of-month value"],
  ["* * * 13 *", "Invalid month value"],
  ["* * * * 7", "Invalid day-of-week value"],
  ["* * * * 0-7", "Invalid day-of-week range"],
  ["* * * * MON", "Invalid day-of-week value"],
  ["* * * * MON/0", "Invalid day-of-week step"],
  ["x * * * 9", "Invalid minute value"],
  [" 05 9-17/2 01-05 * 0,6 ", null],
])("%j: %s", (expression, message) => {
  expect(validateCron(expression, i18n.t)).toBe(message);
});
