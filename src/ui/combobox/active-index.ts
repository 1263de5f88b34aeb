import type { ComboboxOption, OptionsPosition } from "./combobox-options";

/** The row of the best match; -1 where there is none. */
export function getComboboxFallbackIndex(rowCount: number, position: OptionsPosition): number {
  return position === "above-search" || rowCount <= 0 ? Math.max(rowCount, 0) - 1 : 0;
}

/** The row to highlight when the list has changed: the current choice, and while searching the best match. */
export function resolveInitialActiveIndex(
  rows: readonly ComboboxOption[],
  position: OptionsPosition,
  normalizedQuery: string,
  value: string,
): number {
  const selected = normalizedQuery ? -1 : rows.findIndex(({ id }) => id === value);
  return selected === -1 ? getComboboxFallbackIndex(rows.length, position) : selected;
}

interface ActiveIndexMove {
  currentIndex: number;
  itemCount: number;
  key: "ArrowUp" | "ArrowDown";
}

/** Where an arrow key moves the highlight of a list: round its ends, and into it from outside. */
export function getNextActiveIndex({ currentIndex, itemCount, key }: ActiveIndexMove): number {
  if (itemCount <= 0) return -1;
  const isInside = currentIndex >= 0 && currentIndex < itemCount;
  if (key === "ArrowDown") return isInside ? (currentIndex + 1) % itemCount : 0;
  return isInside && currentIndex > 0 ? currentIndex - 1 : itemCount - 1;
}
