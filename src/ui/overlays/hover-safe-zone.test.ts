/*
 * Checks points in and around two rectangles with a gap of 4 between them, from x 280 to 284.
 */
import { expect, test } from "vitest";
import { isInHoverSafeZone } from "./hover-safe-zone";

const row = { x: 0, y: 100, width: 280, height: 32 };
const card = { x: 284, y: 100, width: 260, height: 300 };

test.each([
  ["the row", 100, 110, true],
  ["the card", 400, 390, true],
  ["the gap, below the row's height", 282, 300, true],
  ["the next row", 100, 140, false],
  ["above both", 282, 90, false],
  ["beyond the card", 560, 120, false],
])("%s", (_, x, y, isInside) => {
  expect(isInHoverSafeZone(x, y, row, card)).toBe(isInside);
  // Swaps x with y, and below the trigger with the surface, to test the gap between stacked
  // rectangles too.
  const flipped = (rect: typeof row) => ({ x: rect.y, y: rect.x, width: rect.height, height: rect.width });
  expect(isInHoverSafeZone(y, x, flipped(card), flipped(row))).toBe(isInside);
});
