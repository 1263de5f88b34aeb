import { useState } from "react";
import { shallow } from "zustand/shallow";

/**
 * The row that Enter chooses while a text field keeps the focus: the best one, until a key or the pointer has moved on.
 * That counts as long as the row is there and nothing in `until` has changed.
 */
export function useActiveIndex(rowCount: number, bestIndex: number, until: readonly unknown[]) {
  const [moved, setMoved] = useState<{ index: number; isByPointer: boolean; until: readonly unknown[] }>();
  const current = moved && moved.index < rowCount && shallow(moved.until, until) ? moved : undefined;
  if (moved !== current) setMoved(current);
  return {
    activeIndex: current?.index ?? bestIndex,
    isByPointer: current?.isByPointer ?? false,
    moveTo: (index: number, isByPointer = false) => setMoved({ index, isByPointer, until }),
  };
}
