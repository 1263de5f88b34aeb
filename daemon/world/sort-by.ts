export type SortOrder<Key extends string> = readonly { key: Key; direction: "asc" | "desc" }[];

/** Sorts by the first key; entries that are equal in it by the next, and so on. */
export function sortBy<Entry, Key extends string>(
  entries: readonly Entry[],
  order: SortOrder<Key>,
  values: Record<Key, (entry: Entry) => string | number>,
): Entry[] {
  return entries.toSorted((one, other) => {
    for (const { key, direction } of order) {
      const [left, right] = [values[key](one), values[key](other)];
      if (left !== right) return left < right === (direction === "asc") ? -1 : 1;
    }
    return 0;
  });
}
