/*
 * Puts the same questions to the page's order and the phone's and expects the same items by age,
 * whatever their indices. Then it checks where the always drawn rows begin.
 */
import { expect, test } from "vitest";
import type { StreamItem } from "@/session/timeline/stream-item";
import { findMountedWindowStart } from "./mounted-window";
import { nativeStreamStrategy, webStreamStrategy } from "./stream-strategy";

const timestamp = new Date(0);
/** ">" is a prompt, anything else a text of the agent's. */
function toItem(text: string, index: number): StreamItem {
  return { id: `${index}`, timestamp, kind: text === ">" ? "user_message" : "assistant_message", text };
}
const items = [">", "one", "two"].map(toItem);

test.each([webStreamStrategy, nativeStreamStrategy])("whatever the order, above is older", (strategy) => {
  const ordered = strategy.orderTail(items);
  const latest = strategy.getLatestItemIndex(ordered)!;
  expect(ordered[latest]).toBe(items[2]);
  expect(ordered[strategy.getOldestItemIndex(ordered)!]).toBe(items[0]);
  expect(strategy.getNeighborItem(ordered, latest, "above")).toBe(items[1]);
  // The index asked for is 3 on a page and -1 on a phone, both outside the list.
  expect(strategy.getNeighborItem(ordered, latest, "below")).toBeUndefined();
  expect([strategy.getLatestItemIndex([]), strategy.getOldestItemIndex([])]).toEqual([null, null]);
});

test.each([
  ["few rows", "", 20, 0],
  ["a prompt among the newest", "0 10 35", 50, 10],
  ["a prompt right there", "10 30", 50, 30],
  ["no prompt", "", 50, 0],
])("what is always drawn begins at a prompt: %s", (_, prompts, length, start) => {
  // `prompts` lists the indices of prompts. For "0 10 35" the search starts at 50 - 20 = 30 and
  // goes back to 10; 35 lies after the start and is not looked at.
  const rows = Array.from({ length }, (__, index) => toItem(prompts.split(" ").includes(`${index}`) ? ">" : "", index));
  expect(findMountedWindowStart(rows, 20)).toBe(start);
});
