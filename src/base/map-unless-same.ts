/** `list.map(change)`, or the very same list when every item came back as it was. */
export function mapUnlessSame<Item>(list: Item[], change: (item: Item) => Item): Item[] {
  const changed = list.map(change);
  return changed.some((item, index) => item !== list[index]) ? changed : list;
}
