/*
 * Checks how a rail's wanted width is fitted between its limits and the container; in 700 px, 240
 * stay for the content and 460 for the rail.
 */
import { expect, test } from "vitest";
import { resolveVisibleTreeRailWidth } from "./tree-rail-width";

test.each([
  [1000, 260, undefined, 260],
  [1000, 700, undefined, 600],
  [700, 500, undefined, 460],
  [300, 500, undefined, 180],
  [1000, 100, undefined, 180],
  [1000, 100, 620, 620],
])("in %i px a rail that wants %i, and %s at least, gets %i", (container, requested, minimum, width) => {
  expect(resolveVisibleTreeRailWidth(requested, container, minimum)).toBe(width);
});
