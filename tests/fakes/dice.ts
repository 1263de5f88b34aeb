/** Chance that is the same for the same seed, so that a play that went wrong can be seen again. */
export function createDice(seed: number) {
  let state = seed * 2_654_435_761;
  /** A whole number below `sides`. */
  const roll = (sides: number): number => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) % sides;
  };
  return { roll, pick: <Item>(items: readonly Item[]): Item => items[roll(items.length)]! };
}
