/*
 * Checks both sources of a message's estimated height: block heights stored earlier and, while
 * those are not complete, the sizes of its images. Both caches outlive a test, so they are emptied
 * before each one.
 */
import { beforeEach, expect, test } from "vitest";
import { clearAssistantImageMetadataCache, setAssistantImageMetadata } from "../images/image-metadata";
import {
  clearAssistantMessageHeightEstimateCache,
  createMarkdownBlockHeightKey,
  estimateAssistantMessageHeightFromCache,
  setAssistantMarkdownBlockHeight,
} from "./block-heights";

const store = (block: string, height: number, width = 784) => setAssistantMarkdownBlockHeight({ block, width, height });

beforeEach(() => {
  clearAssistantMessageHeightEstimateCache();
  clearAssistantImageMetadataCache();
});

test("a message is as high as its blocks were, with what stands between them", () => {
  store("a", 40);
  // Stored as 50 under width 784: heights are rounded up, widths to the nearest whole number.
  store("b", 49.2, 784.4);
  expect(estimateAssistantMessageHeightFromCache("a")).toBe(64);
  // One block without a height, here "c", leaves the whole message without an estimate.
  expect(estimateAssistantMessageHeightFromCache("a\n\nb\n\nc")).toBeNull();
  store("c", 60);
  // 24 of padding, two gaps of 12, and 40 + 50 + 60 make 198.
  expect(estimateAssistantMessageHeightFromCache("a\n\nb\n\nc")).toBe(198);
  expect([store("d", 0), store("d", 9, Number.NaN), store("", 9), store("d", 9.1)]).toEqual([null, null, null, 10]);
  expect(createMarkdownBlockHeightKey({ block: "abc", width: 700 })).toBe("700:3:7aigaz");
});

test("the block that was stored longest ago makes room", () => {
  for (let index = 0; index < 1000; index += 1) store(`${index}`, 10);
  // Storing "0" again puts it last, while reading "1" moves nothing, so "new" pushes out "1".
  store("0", 10);
  estimateAssistantMessageHeightFromCache("1");
  store("new", 10);
  expect(["0", "1", "2"].map(estimateAssistantMessageHeightFromCache)).toEqual([34, null, 34]);
});

test("before its blocks are known, a message's images say how high it will be", () => {
  const place = { workspaceRoot: "/w", serverId: "s" };
  setAssistantImageMetadata({ source: "a.png", ...place }, { width: 400, height: 200 });
  setAssistantImageMetadata({ source: "wide.png", ...place }, { width: 4000, height: 10 });
  expect(setAssistantImageMetadata({ source: "b.png", ...place }, { width: 0, height: 10 })).toBeNull();
  expect(
    ["![](a.png)", "See ![](a.png)", "![](wide.png)", "![](a.png) ![](wide.png)", "![](b.png)"].map(
      estimateAssistantMessageHeightFromCache,
    ),
  ).toEqual([460, 516, 224, 644, null]);
});
