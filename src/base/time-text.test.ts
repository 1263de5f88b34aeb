/*
 * Checks durations, day counts and message times against fixed dates; texts that depend on the
 * device's language are matched by pattern only.
 */
import { execFileSync } from "node:child_process";
import { expect, test } from "vitest";
import { formatDuration, formatMessageTimestamp } from "./time-text.ts";

test.each([
  [Number.NaN, "0s"],
  [-1, "0s"],
  [59_999, "59s"],
  [60_000, "1m"],
  [61_000, "1m 1s"],
  [3_659_000, "1h"],
  [90_061_000, "25h 1m"],
])("%d ms are %s", (milliseconds, text) => expect(formatDuration(milliseconds)).toBe(text));

test("yesterday is one day ago, also when the clocks went back in it", () => {
  const script = `
    const { countDaysAgo } = await import(${JSON.stringify(new URL("time-text.ts", import.meta.url).href)});
    process.stdout.write(String(countDaysAgo(new Date(2026, 9, 25, 0, 1), new Date(2026, 9, 26, 0, 30))));`;
  // The time zone is set for a process of its own. There 25 October 2026 has 25 hours, and 25 / 24
  // rounds to 1.
  const env = { ...process.env, TZ: "Europe/Berlin" };
  expect(execFileSync("node", ["--input-type=module", "--eval", script], { env, encoding: "utf8" })).toBe("1");
});

test("a moment's text grows with its distance in days", () => {
  const now = new Date(2026, 4, 14, 0, 5);
  // Yesterday at 23:04 is only 61 minutes before now, yet another day. The 7th is exactly 7 days
  // back, the first distance that gets the whole date.
  const [today, yesterday, lastWeek, tomorrow] = [14, 13, 7, 15].map((day) =>
    formatMessageTimestamp(new Date(2026, 4, day, day === 14 ? 0 : 23, 4), now),
  );
  expect(today).toMatch(/^\d+:04/);
  expect(yesterday).toMatch(/^[^\d,]+ \d+:04/);
  for (const text of [lastWeek, tomorrow]) expect(text).toMatch(/2026.*, \d+:04/);
});
