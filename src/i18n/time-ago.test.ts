/*
 * Checks the wording at the limits between units, against a fixed time instead of the clock.
 */
import { expect, test } from "vitest";
import { changeLanguage, i18n } from "./i18n";
import { formatTimeAgo } from "./time-ago";

// One second short of seven days still rounds down to 6d; at seven days the date takes over.
test.each([
  [-60, "just now"],
  [9, "just now"],
  [10, "10s ago"],
  [60, "1m ago"],
  [24 * 3600, "1d ago"],
  [7 * 24 * 3600 - 1, "6d ago"],
  [7 * 24 * 3600, "May 7"],
])("what was %d seconds ago is from %s", (seconds, text) => {
  const now = new Date(2026, 4, 14, 12);
  expect(formatTimeAgo(new Date(now.getTime() - seconds * 1000), i18n.t, now)).toBe(text);
});

test("in the words of the app's language", async () => {
  await changeLanguage("fr");
  const now = new Date(2026, 4, 14, 12);
  const texts = [1, 30].map((days) => formatTimeAgo(new Date(2026, 4, 14 - days), i18n.t, now));
  // The language is shared by the whole file, so it is set back.
  await changeLanguage("en");
  expect(texts).toEqual(["il y a 1 j", "14 avr."]);
});
