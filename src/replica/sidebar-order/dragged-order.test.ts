/*
 * Takes a drop through both functions in turn: the visible keys are merged with the stored order
 * only if they moved against each other, and null stands for nothing to store.
 */
import { expect, test } from "vitest";
import { hasVisibleOrderChanged, mergeWithRemainder } from "./dragged-order";

test.each([
  ["one above the other, with others hidden", "A B C D", "C A", "C A B D"],
  ["nothing moved, though others are hidden", "A B C D", "A C", null],
  ["nothing moved, with one that has no place yet", "A B C", "A B C E", "A B C E"],
])("a drop is stored: %s", (_, stored, seen, expected) => {
  const reordering = { currentOrder: stored.split(" "), reorderedVisibleKeys: seen.split(" ") };
  const order = hasVisibleOrderChanged(reordering) ? mergeWithRemainder(reordering).join(" ") : null;
  expect(order).toBe(expected);
});
