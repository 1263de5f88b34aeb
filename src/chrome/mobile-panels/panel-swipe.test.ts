/*
 * Pins down the thresholds at which a touch becomes a swipe and a release reaches the next panel.
 * Rows are mirrored by flipping signs, so that both directions keep the same limits.
 */
import { expect, test } from "vitest";
import { panelSwipes, resolveMobilePanelGestureIntent, resolveSwipeTarget } from "./panel-swipe";

// At 15 and 15 neither way prevails, so the touch waits; at 8 and 11 it has gone more than 10
// along, and further than across, so it fails.
test.each<[deltaX: number, deltaY: number, intent: string]>([
  [14, 3, "wait"],
  [15, 3, "activate"],
  [15, 15, "wait"],
  [8, 11, "fail"],
  [-9, 0, "wait"],
  [-10, 0, "fail"],
])("a finger moved by %i across and %i along: %s", (deltaX, deltaY, intent) => {
  const touch = { deltaX, deltaY, openGesturesBlocked: false };
  expect(resolveMobilePanelGestureIntent({ ...touch, direction: 1 })).toBe(intent);
  expect(resolveMobilePanelGestureIntent({ ...touch, deltaX: -deltaX, direction: -1 })).toBe(intent);
  // A block outranks even a clear swipe such as 15 across and 3 along.
  expect(resolveMobilePanelGestureIntent({ ...touch, direction: 1, openGesturesBlocked: true })).toBe("fail");
});

// A third of 390 is 130 and has to be exceeded; 120 is enough only with a speed above 500.
test.each<[translationX: number, velocityX: number, isFar: boolean]>([
  [130, 0, false],
  [131, 0, true],
  [120, 300, false],
  [120, 600, true],
])("let go after %i of 390 at %i a second", (translationX, velocityX, isFar) => {
  const { openAgentList, openFileExplorer } = panelSwipes;
  const back = { translationX: -translationX, velocityX: -velocityX };
  expect(resolveSwipeTarget(openAgentList, { translationX, velocityX }, 390)).toBe(isFar ? "agent-list" : "agent");
  expect(resolveSwipeTarget(openFileExplorer, back, 390)).toBe(isFar ? "file-explorer" : "agent");
});
