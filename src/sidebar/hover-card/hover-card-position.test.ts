/*
 * Pins where a card of 260 by 200 lands in a window of 1000 by 800.
 */
import { expect, test } from "vitest";
import { computeHoverCardPosition } from "./hover-card-position";

const contentSize = { width: 260, height: 200 };
const displayArea = { x: 0, y: 0, width: 1000, height: 800 };

// Second case: 700 + 300 + 4 = 1004 leaves no room, so x is 700 - 260 - 4 = 436. Third: y stops at
// 800 - 200 - 8 = 592.
test.each([
  ["to the right of its row", { x: 8, y: 100 }, { x: 312, y: 100 }],
  ["to its left where the right has no room", { x: 700, y: 100 }, { x: 436, y: 100 }],
  ["no lower than the window", { x: 8, y: 780 }, { x: 312, y: 592 }],
  ["no higher either", { x: 8, y: -20 }, { x: 312, y: 8 }],
])("the card stands %s", (_, corner, expected) => {
  const triggerRect = { ...corner, width: 300, height: 36 };
  expect(computeHoverCardPosition({ triggerRect, contentSize, displayArea, offset: 4 })).toEqual(expected);
});
