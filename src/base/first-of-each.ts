/** Without the later of two items that have the same key; the very same list when there are none. */
export function firstOfEach<Item>(items: readonly Item[], keyOf: (item: Item) => string): readonly Item[] {
  const seen = new Set<string>();
  const first = items.filter((item) => seen.size < seen.add(keyOf(item)).size);
  return first.length === items.length ? items : first;
}
