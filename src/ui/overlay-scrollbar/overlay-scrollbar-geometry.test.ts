/*
 * Checks the thumb's size, place and ratio against worked numbers, and null where nothing scrolls.
 */
import { expect, test } from "vitest";
import { getThumbGeometry } from "./overlay-scrollbar-geometry";

// Half way: 600² / 1000 gives a thumb of 360, which leaves 240 to move in; 200 of 400 scrolled
// puts it at 120.
test.each([
  ["half way", [200, 600, 1000], { size: 360, offset: 120, scrollPerPixel: 400 / 240 }],
  ["a long content", [0, 100, 1000], { size: 36, offset: 0, scrollPerPixel: 900 / 64 }],
  ["bounced past the end", [950, 100, 1000], { size: 36, offset: 64, scrollPerPixel: 900 / 64 }],
  ["a view lower than the thumb", [5, 20, 1000], { size: 20, offset: 0, scrollPerPixel: 0 }],
  ["nothing to scroll", [0, 600, 600], null],
  ["a hidden view", [0, 0, 600], null],
])("%s", (_, [offset, viewportSize, contentSize], expected) => {
  const metrics = { offset: offset!, viewportSize: viewportSize!, contentSize: contentSize! };
  expect(getThumbGeometry(metrics)).toEqual(expected);
});
