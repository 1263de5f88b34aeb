/*
 * Checks the room estimated for images in an answer, before and after their size is known.
 */
import { expect, test } from "vitest";
import type { StreamItem } from "@/session/timeline/stream-item";
import { setAssistantImageMetadata } from "../../messages/images/image-metadata";
import { estimateStreamItemHeight } from "./estimate-stream-item-height";

const estimate = (text: string, isNarrow = false) => {
  const item: StreamItem = { kind: "assistant_message", id: "a", timestamp: new Date(0), text };
  return estimateStreamItemHeight(item, isNarrow);
};

test("an image has room before it is drawn: as much as it took when it was last seen", () => {
  const line = estimate("A line");
  const image = "![x](<my shots/a.png>)";
  // Both texts count as one line, so the difference is the image alone.
  expect(estimate(image) - line).toBe(160);
  const place = { source: "my%20shots/a.png", workspaceRoot: "/w", serverId: "s" };
  setAssistantImageMetadata(place, { width: 720, height: 480 });
  // A wide column is 105 * 7.5 = 787.5, so the image keeps its 720 by 480. A narrow one is 48 *
  // 7.5 = 360, which at a ratio of 1.5 gives 240.
  expect([estimate(image) - line, estimate(image, true) - line]).toEqual([480, 240]);
});
