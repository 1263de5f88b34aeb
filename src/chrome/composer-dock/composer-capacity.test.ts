/*
 * Checks the height left to a composer at several keyboard positions, docked and centred.
 */
import { expect, test } from "vitest";
import { updateComposerCapacity } from "./composer-capacity";

test("what the keyboard lifts still fits into its frame, and never gets too small to write in", () => {
  const frame = { height: 700, bottomInset: 68 };
  const capacity = (centered: boolean, keyboardShift: number) =>
    updateComposerCapacity(null, { ...frame, centered, keyboardShift }).capacity;
  expect([capacity(false, 0), capacity(false, 300)]).toEqual([700, 400]);
  // Centred, 700 - 68 leaves 632, and a shift of 200 takes 400 of that.
  expect([capacity(true, 0), capacity(true, 200)]).toEqual([632, 232]);
  // The bare results, 32 and 10, both rise to the same minimum.
  expect(capacity(true, 300)).toBe(capacity(false, 690));
});
