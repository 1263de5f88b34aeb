/** What brings a record back to before a change, but for what has become of it since. */
export function takeBack<Item extends object>(now: Item, change: Partial<Item>, before: Item): Partial<Item> {
  const keys = Object.keys(change) as (keyof Item)[];
  const undone = keys.filter((key) => now[key] === change[key]).map((key) => [key, before[key]]);
  return Object.fromEntries(undone) as Partial<Item>;
}
