/*
 * Pins the limits between the meter's tones, and which inputs give no share or no cost.
 */
import { expect, test } from "vitest";
import { formatSessionCost, getMeterTone, getUsagePercentage } from "./meter-values";

// Both sides of the upper limit read as 90, yet differ in tone, since the tone goes by the
// unrounded share.
test.each([
  [200_000, 50_000, 25, "calm"],
  [200_000, 140_000, 70, "warning"],
  [200_000, 180_000, 90, "warning"],
  [200_000, 180_001, 90, "danger"],
  [200_000, 250_000, 125, "danger"],
])("of %d tokens %d are %d per cent", (max, used, shown, tone) => {
  const percentage = getUsagePercentage(max, used)!;
  expect([Math.round(percentage), getMeterTone(percentage)]).toEqual([shown, tone]);
});

test("what is not known shows nothing", () => {
  // Unchecked, the first pair would divide zero by zero.
  const unknown: [number | null, number | null][] = [
    [0, 0],
    [null, 5],
    [5, -1],
    [Number.NaN, 5],
  ];
  expect(unknown.map((tokens) => getUsagePercentage(...tokens))).toEqual([null, null, null, null]);
  expect([undefined, 0, 0.004, 0.01, 1.5].map(formatSessionCost)).toEqual([null, null, "$0.0040", "$0.01", "$1.50"]);
});
