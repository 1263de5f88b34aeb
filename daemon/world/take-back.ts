/** The fields that undo a change, without those that have been changed again since. */
export function takeBack<Item extends object>(now: Item, change: Partial<Item>, before: Item): Partial<Item> {
  const keys = Object.keys(change) as (keyof Item)[];
  const undone = keys.filter((key) => now[key] === change[key]).map((key) => [key, before[key]]);
  return Object.fromEntries(undone) as Partial<Item>;
}
