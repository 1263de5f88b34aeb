interface Ordering<Item extends {}> {
  items: Item[];
  storedOrder: readonly string[];
  getKey: (item: Item) => string;
}

/**
 * Puts the items that the stored order names into that order, in the places that they hold among themselves. All
 * others stay where they are. The same list when there is nothing to order.
 */
export function applyStoredOrdering<Item extends {}>({ items, storedOrder, getKey }: Ordering<Item>): Item[] {
  if (items.length < 2 || storedOrder.length === 0) return items;
  const byKey = new Map(items.map((item) => [getKey(item), item]));
  const ordered = [...new Set(storedOrder)].flatMap((key) => byKey.get(key) ?? []);
  if (ordered.length === 0) return items;
  const named = new Set(ordered);
  const next = ordered.values();
  return items.map((item) => (named.has(item) ? next.next().value! : item));
}
