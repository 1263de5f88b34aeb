/*
 * Checks the arithmetic behind split panes with plain numbers and without rendering anything:
 * placing, finding neighbours, resizing and choosing where a held tab lands. The first tests share
 * one tree with a nested group and a hidden pane, which is later set beside an explorer pane.
 */
import { expect, test } from "vitest";
import { createGroupNode, createPaneNode } from "@/session/workspace-layout/layout-tree";
import type { SplitDirection, WorkspaceLayoutNode } from "@/session/workspace-layout/layout";
import { findAdjacentPane } from "./adjacent-pane";
import { resolveDrawnTree } from "./drawn-tree";
import { findPointInPane, resolveSplitDropPosition } from "./drop-position";
import { placePanes } from "./place-panes";
import { computeResizeHandleSizes } from "./resize-drag";
import { computeTabDropPreview } from "./tab-drop-preview";

const pane = (id: string, hidden = false) => createPaneNode({ id, tabs: [], hidden });
const group = (id: string, direction: SplitDirection, sizes: number[], ...children: WorkspaceLayoutNode[]) =>
  createGroupNode({ id, direction, children, sizes });

/** [a | b over c | d], with d hidden. */
const root = group(
  "g",
  "horizontal",
  [0.5, 0.25, 0.25],
  pane("a"),
  group("v", "vertical", [0.4, 0.6], pane("b"), pane("c")),
  pane("d", true),
);

test("panes in sight share the whole space, with borders between them", () => {
  const { panes, borders } = placePanes(root, ({ hidden }) => !hidden);
  // The numbers are percentages of the whole, read as left, top, width and height. The test relies
  // on the box having its properties in that order.
  const boxes = panes.map(({ pane: { id }, box }) => [
    id,
    ...Object.values(box).map((share) => Math.round(share * 100)),
  ]);
  // Without d, the shares 0.5 and 0.25 are taken of 0.75, which gives 67 and 33. The hidden pane
  // is still listed, with no width, at the right end.
  expect(boxes).toEqual([
    ["a", 0, 0, 67, 100],
    ["b", 67, 0, 33, 40],
    ["c", 67, 40, 33, 60],
    ["d", 100, 0, 0, 100],
  ]);
  expect(borders.map(({ groupId, index }) => `${groupId}${index}`)).toEqual(["g0", "v0"]);
});

// Both b (upper 40%) and c (lower 60%) lie right of a, and c is expected. Hidden d is not reached
// from b, and an unknown id gives null.
test.each([
  ["a", "right", "c"],
  ["c", "left", "a"],
  ["c", "up", "b"],
  ["b", "up", null],
  ["b", "right", null],
  ["gone", "left", null],
] as const)("from %s one gets %s to %s", (from, direction, expected) => {
  expect(findAdjacentPane(root, from, direction)).toBe(expected);
});

test("of panes that end at the same line, the one beside counts, however its place was reckoned", () => {
  const above = group("r", "horizontal", [0.1, 0.9], pane("far"), pane("across"));
  const left = group("l", "vertical", [0.5, 0.5], above, pane("beside"));
  const right = group("q", "vertical", [0.5, 0.5], pane("top"), pane("bottom"));
  // The right end of "across" can be summed from 0.3 × 0.1 and 0.3 × 0.9, so it may differ from
  // 0.3 by a rounding error. That must not make it win over "beside", which shares the lower half
  // with "bottom".
  expect(findAdjacentPane(group("g", "horizontal", [0.3, 0.7], left, right), "bottom", "left")).toBe("beside");
});

const withExplorer = group("r", "horizontal", [0.7, 0.3], root, pane("explorer"));
const drawn = (sizes: Record<string, number[]>) => {
  const tree = resolveDrawnTree(withExplorer, "explorer", sizes);
  return tree.kind === "group" && tree.group.sizes.map((size) => Math.round(size * 100));
};

test("the explorer is drawn elsewhere, and shares of another time are not taken", () => {
  expect(drawn({ g: [0.2, 0.2, 0.6] })).toEqual([20, 20, 60]);
  // Two shares do not fit the three children of g, so equal thirds are expected, not the tree's
  // own 0.5, 0.25 and 0.25.
  expect(drawn({ g: [0.2, 0.8] })).toEqual([33, 33, 33]);
});

// Only the two neighbours of a border change, and neither is pushed below 0.1: 0.5 + 0.6 stops at
// 0.9. A pair that holds just 0.1 together stays as it is, and so does a border with nothing
// behind it.
test.each([
  [[0.5, 0.5], 0, 0.2, [0.7, 0.3]],
  [[0.5, 0.5], 0, 0.6, [0.9, 0.1]],
  [[0.2, 0.3, 0.5], 1, -0.5, [0.2, 0.1, 0.7]],
  [[0.05, 0.05, 0.9], 0, 0.3, [0.05, 0.05, 0.9]],
  [[0.5, 0.5], 1, 0.2, [0.5, 0.5]],
])("%j: the border after %i moves by %d", (sizes, index, deltaRatio, expected) => {
  const next = computeResizeHandleSizes({ sizes, index, deltaRatio });
  expect(next.map((size) => Number(size.toFixed(6)))).toEqual(expected);
});

test.each([
  [200, 100, "top"],
  [300, 60, "center"],
  [150, 190, "left"],
  [990, 100, "right"],
  [400, 199, "bottom"],
])("a tab held at %i, %i of a wide pane lands at the %s", (x, y, position) => {
  expect(resolveSplitDropPosition({ width: 1000, height: 200, x, y })).toBe(position);
});

test("a tab is held in a pane as long as the pointer is, though it hangs out of the window", () => {
  const box = { left: 100, top: 50, width: 800, height: 600 };
  const tab = { width: 200, height: 30 };
  expect(findPointInPane(box, { left: 300, top: 185, ...tab }, null)).toEqual({ x: 300, y: 150 });
  // The tab's middle is at 920, 675, beyond the box's ends at 900 and 650, but the pointer is
  // inside. The point is therefore held to the box's far corner.
  expect(findPointInPane(box, { left: 820, top: 660, ...tab }, { x: 890, y: 640 })).toEqual({ x: 800, y: 600 });
  expect(findPointInPane(box, { left: 820, top: 660, ...tab }, { x: 910, y: 640 })).toBeNull();
});

test("a dropped tab lands where the mark stands", () => {
  const tabs = ["a", "b", "c", "d"].map((tabId) => ({ tabId }));
  const drop = (paneId: string, tabId: string, left: number, isByKey = false) =>
    computeTabDropPreview({
      active: { kind: "workspace-tab", paneId: "p", tabId: "b" },
      over: { kind: "workspace-tab", paneId, tabId },
      targetTabs: tabs,
      activeRect: { left, width: 100 },
      overRect: { left: 300, width: 100 },
      isByKey,
    });
  // The dragged middle, 360, is past 350, so the mark goes behind d at 4. Taking b out of the same
  // row moves the place down to 3; in pane q nothing is taken out and it stays 4.
  expect(drop("p", "d", 310)).toEqual({ paneId: "p", indicatorIndex: 4, insertionIndex: 3 });
  expect(drop("p", "a", 290)).toEqual({ paneId: "p", indicatorIndex: 0, insertionIndex: 0 });
  expect(drop("q", "d", 310)).toEqual({ paneId: "q", indicatorIndex: 4, insertionIndex: 4 });
  // The arrow keys lay a wide tab upon a narrow one, with its middle left of that one's.
  expect(drop("p", "c", 290, true)).toEqual({ paneId: "p", indicatorIndex: 3, insertionIndex: 2 });
});
