/*
 * Follows one path through opening, replacing and closing, with depths counted from the menu's own
 * page at 0.
 */
import { expect, test } from "vitest";
import { closeSubPage, currentPageId, isSubPageOpen, MENU_ROOT_PATH, openSubPage } from "./menu-path";

test("a page opens from the page at its depth and takes the place of what was open there", () => {
  const checks = openSubPage(openSubPage(MENU_ROOT_PATH, { id: "show", depth: 0 }), { id: "checks", depth: 1 });
  expect(checks).toEqual(["show", "checks"]);
  expect(currentPageId(checks)).toBe("checks");
  expect(isSubPageOpen(checks, { id: "checks", depth: 1 })).toBe(true);
  expect(isSubPageOpen(checks, { id: "checks", depth: 0 })).toBe(false);
  expect(openSubPage(checks, { id: "grouping", depth: 0 })).toEqual(["grouping"]);
  expect(closeSubPage(checks, 0)).toEqual([]);
  // `toBe` asks for the very same array: with two pages open, none was opened from depth 2.
  expect(closeSubPage(checks, 2)).toBe(checks);
});
