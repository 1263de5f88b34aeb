/*
 * Runs the pure functions of the reveal with fixed numbers and no timers. A state of target and
 * revealed count goes in, and the next one or the visible text comes out. Indexes count UTF-16
 * units, so a single character on screen may span several.
 */
import { expect, test } from "vitest";
import {
  advanceTextReveal,
  clampToSafeRevealBoundary,
  computeRevealStep,
  isTextRevealSettled,
  nextTextRevealFrame,
  retargetTextReveal,
  visibleRevealedText,
} from "./text-reveal";

const frame = 1000 / 60;

// At one frame, 90 * 16.67 / 150 gives 10. Rounding up keeps a small backlog moving, and a pause
// of 400 ms counts as 250, so 250 of 300 are uncovered.
test.each([
  [{ backlog: 90, elapsedMs: frame }, 10],
  [{ backlog: 1, elapsedMs: 1 }, 1],
  [{ backlog: 90, elapsedMs: 0 }, 0],
  [{ backlog: 90, elapsedMs: -5 }, 0],
  [{ backlog: 90, elapsedMs: 150 }, 90],
  [{ backlog: 300, elapsedMs: 400, horizonMs: 300 }, 250],
  [{ backlog: 90, elapsedMs: 1, horizonMs: 0 }, 90],
])("%j uncovers %d", (step, uncovered) => {
  expect(computeRevealStep(step)).toBe(uncovered);
});

test("a backlog of 90 is gone after 25 steps, each smaller than the one before", () => {
  const steps: number[] = [];
  for (let state = { target: "a".repeat(90), revealed: 0 }; !isTextRevealSettled(state);) {
    const next = advanceTextReveal(state, frame);
    steps.push(next.revealed - state.revealed);
    state = next;
  }
  expect(steps).toEqual([10, 9, 8, 7, 7, 6, 5, 5, 4, 4, 3, 3, 3, 2, 2, 2, 2, 1, 1, 1, 1, 1, 1, 1, 1]);
});

// Of 40 ms, two whole frames are used up; the remaining 6.67 ms set the step's time back to
// 1033.33.
test("steps keep to 60 a second, and what is left over counts on", () => {
  expect(nextTextRevealFrame(null, 1000)).toEqual({ elapsedMs: frame, frameAtMs: 1000 });
  expect(nextTextRevealFrame(1000, 1010)).toBeNull();
  expect(nextTextRevealFrame(1000, 1040)).toEqual({ elapsedMs: 40, frameAtMs: 1040 - (40 % frame) });
});

const family = "👩‍👩‍👧";
const flags = "🇩🇪🇫🇷";

// The family takes 8 units from index 2 on, so 5 falls back to 2. Each flag takes 4, so 6 falls
// back to 4.
test.each([
  [`ab${family}c`, 5, 2],
  [`${flags}${flags}`, 6, 4],
  [`中文e\u0301x`, 3, 2],
  ["नमस्ते", 3, 2],
  ["a\r\nb", 2, 1],
  ["abc", 2, 2],
  ["abc", 9, 3],
])("%s is not cut at %d", (text, index, boundary) => {
  expect(clampToSafeRevealBoundary(text, index)).toBe(boundary);
});

test.each([
  ["a\ud83d", "a"],
  ["a👩\u200d", "a👩"],
  [`${flags}🇮`, flags],
  [flags, flags],
])("while it streams, %j ends before what may go on", (target, shown) => {
  const state = { target, revealed: target.length };
  expect(visibleRevealedText(state, { streaming: true })).toBe(shown);
  expect(visibleRevealedText(state, { streaming: false })).toBe(target);
});

test("a text that becomes shorter than what is shown shows whole", () => {
  const state = { target: "abcdef", revealed: 4 };
  expect(retargetTextReveal(state, "abcdef")).toBe(state);
  expect(retargetTextReveal(state, "xy")).toEqual({ target: "xy", revealed: 2 });
});
