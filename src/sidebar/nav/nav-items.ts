import { firstOfEach } from "@/base/first-of-each";
import type { SidebarNavItem as SidebarNavPreference } from "@/ui/settings/client-settings";

/** What can stand above the list of workspaces, wherever it comes from. */
interface NavItem {
  key: string;
}

export type ResolvedNavItem<Item extends NavItem> = Item & { visible: boolean };

/** The items in the order that the person gave them. What is new comes last, and is shown. */
export function resolveSidebarNavItems<Item extends NavItem>(
  available: readonly Item[],
  preferences: readonly SidebarNavPreference[],
): ResolvedNavItem<Item>[] {
  const rest = new Map(available.map((item) => [item.key, item]));
  const placed = preferences.flatMap(({ key, visible }) => {
    const item = rest.get(key);
    // The first of two preferences for one item counts.
    rest.delete(key);
    return item ? { ...item, visible } : [];
  });
  return [...placed, ...Array.from(rest.values(), (item) => ({ ...item, visible: true }))];
}

type ShownItems = readonly SidebarNavPreference[];

/** What to store: items that are away, such as those of a plugin, keep their places among the others. */
function toPreferences(items: ShownItems, previous: ShownItems): SidebarNavPreference[] {
  const current = new Set(items.map(({ key }) => key));
  const next = items.map(({ key, visible }) => ({ key, visible }));
  const placed = firstOfEach(previous, ({ key }) => key).map((item) => (current.has(item.key) ? next.shift()! : item));
  return [...placed, ...next];
}

export function setSidebarNavItemVisible(
  items: ShownItems,
  { key, visible }: SidebarNavPreference,
  previous: ShownItems,
): SidebarNavPreference[] {
  const changed = items.map((item) => (item.key === key ? { ...item, visible } : item));
  return toPreferences(changed, previous);
}

export function moveSidebarNavItem(
  items: ShownItems,
  { key, direction }: { key: string; direction: "up" | "down" },
  previous: ShownItems,
): SidebarNavPreference[] {
  const from = items.findIndex((item) => item.key === key);
  const to = direction === "up" ? from - 1 : from + 1;
  const moved = [...items];
  if (from >= 0 && to >= 0 && to < items.length) moved.splice(to, 0, ...moved.splice(from, 1));
  return toPreferences(moved, previous);
}
