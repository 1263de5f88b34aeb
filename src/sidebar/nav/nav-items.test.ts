/*
 * Checks how edits of the shown items are merged with the stored list, which can also hold items
 * that are not available now and keys that occur twice.
 */
import { expect, test } from "vitest";
import { moveSidebarNavItem, resolveSidebarNavItems, setSidebarNavItemVisible } from "./nav-items";

const available = ["new", "history", "search"].map((key) => ({ key }));
const stored = [
  { key: "plugin", visible: false },
  { key: "history", visible: true },
  { key: "search", visible: false },
  { key: "history", visible: false },
];

test("what is away keeps its place while the others are moved and hidden around it", () => {
  const items = resolveSidebarNavItems(available, stored);
  expect(items.map(({ key, visible }) => [key, visible])).toEqual([
    ["history", true],
    ["search", false],
    ["new", true],
  ]);
  // Moving gives history, new, search; these fill the stored places of history and search in turn,
  // and what is left over, search, goes to the end.
  const moved = moveSidebarNavItem(items, { key: "new", direction: "up" }, stored);
  expect(moved.map(({ key }) => key)).toEqual(["plugin", "history", "new", "search"]);
  // The first item cannot go up, so the order stays, and plugin is still kept.
  expect(moveSidebarNavItem(items, { key: "history", direction: "up" }, moved)).toHaveLength(4);
  const repeated = [...stored, { key: "plugin", visible: true }];
  expect(moveSidebarNavItem(items, { key: "new", direction: "up" }, repeated)).toEqual(moved);
  const hidden = setSidebarNavItemVisible(items, { key: "history", visible: false }, stored);
  expect(hidden[1]).toEqual({ key: "history", visible: false });
});
