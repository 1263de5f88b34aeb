/*
 * Checks that items are joined by plugin and item id together, whatever their titles are.
 */
import { expect, test } from "vitest";
import { listPluginNavItems } from "./plugin-nav-items";

const item = (id: string, title: string) => ({ id, title, icon: "star", surface: "s" });

test("what several hosts have is one item, called as on the first", () => {
  const plugins = [
    { id: "paper", serverId: "a", sidebarItems: [item("news", "News"), item("old", "Old")] },
    { id: "todos", serverId: "a", sidebarItems: [item("news", "Other news")] },
    { id: "paper", serverId: "b", sidebarItems: [item("news", "Renamed")] },
  ];
  const items = listPluginNavItems(plugins).map(({ key, group }) => [key, group.title, group.serverIds.join(" ")]);
  expect(items).toEqual([
    ["plugin:paper:news", "News", "a b"],
    ["plugin:paper:old", "Old", "a"],
    ["plugin:todos:news", "Other news", "a"],
  ]);
});
