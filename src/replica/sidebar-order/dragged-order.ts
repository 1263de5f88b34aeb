interface Reordering {
  /** As it is stored. */
  currentOrder: readonly string[];
  /** The keys in the list that was dragged in. Filters and pins may hide others. */
  reorderedVisibleKeys: readonly string[];
}

export function hasVisibleOrderChanged({ currentOrder, reorderedVisibleKeys }: Reordering): boolean {
  const visible = new Set(reorderedVisibleKeys);
  const before = currentOrder.filter((key) => visible.has(key));
  return (
    before.length !== reorderedVisibleKeys.length || before.some((key, index) => key !== reorderedVisibleKeys[index])
  );
}

/** What the person has seen and ordered comes first, and the rest behind it as it was. */
export function mergeWithRemainder({ currentOrder, reorderedVisibleKeys }: Reordering): string[] {
  const visible = new Set(reorderedVisibleKeys);
  return [...reorderedVisibleKeys, ...currentOrder.filter((key) => !visible.has(key))];
}
