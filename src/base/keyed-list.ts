interface Keyed {
  id: string;
}

/** The very same list when it has no such item. */
export function removeById<Item extends Keyed>(items: readonly Item[], id: string): readonly Item[] {
  return items.some((item) => item.id === id) ? items.filter((item) => item.id !== id) : items;
}

/** By one place up (-1) or down (1); the very same list when there is nothing to move, or nowhere to. */
export function moveById<Item extends Keyed>(items: readonly Item[], id: string, delta: -1 | 1): readonly Item[] {
  const index = items.findIndex((item) => item.id === id);
  const target = index + delta;
  if (index === -1 || target < 0 || target >= items.length) return items;
  return items.toSpliced(index, 1).toSpliced(target, 0, items[index]!);
}
