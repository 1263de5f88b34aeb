/*
 * Pins the unit limits and the rounding: the unit is chosen before rounding, so 999.5 stays in
 * milliseconds and reads "1000ms".
 */
import { expect, test } from "vitest";
import { formatLatency } from "./format-latency";

test.each([
  [0.25, "250µs"],
  [0.9996, "1000µs"],
  [42.4, "42ms"],
  [999.5, "1000ms"],
  [1000, "1s"],
  [1250, "1.3s"],
  [60_000, "60s"],
])("%d ms is %s", (ms, text) => expect(formatLatency(ms)).toBe(text));
