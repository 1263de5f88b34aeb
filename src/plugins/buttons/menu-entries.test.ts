/*
 * Covers the two filters over menu entries: which are shown, and which get a page.
 */
import { expect, test } from "vitest";
import type { PluginButtonMenuEntry } from "../records/buttons";
import { listPagedItems, visibleMenuItems } from "./menu-entries";

const line = (id: string): PluginButtonMenuEntry => ({ kind: "separator", id });
/**
 * An item is a menu by default and so has a page, unless `more` overrides that.
 */
const item = (id: string, more: object = {}): PluginButtonMenuEntry => ({
  kind: "item",
  id,
  title: id,
  behavior: { kind: "menu", items: [] },
  ...more,
});

test("a menu shows no lines that separate nothing", () => {
  const entries = [
    line("1"),
    item("a", { visible: false }),
    line("2"),
    item("b", { visible: 0 }),
    line("3"),
    line("4"),
  ];
  expect(visibleMenuItems([...entries, item("c"), line("5")]).map(({ id }) => id)).toEqual(["b", "3", "c"]);
});

test("what acts at once, and what is hidden, has no page", () => {
  const action = { behavior: { kind: "action", onSelect() {} } };
  const paged = listPagedItems([line("1"), item("a", { visible: false }), item("b", action), item("c")]);
  expect(paged.map(({ id }) => id)).toEqual(["c"]);
});
