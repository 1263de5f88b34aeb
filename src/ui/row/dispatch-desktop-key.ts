import { getNextActiveIndex } from "../combobox/active-index";
import { isControlFocused } from "./focused-control";

type ArrowKey = "ArrowUp" | "ArrowDown";

interface KeyTarget<Row> {
  rows: readonly Row[];
  activeIndex: number;
  setActiveIndex: (index: number) => void;
  /** Where an arrow key leads; -1: nowhere. Left out, it goes round the ends of the list. */
  getNextIndex?: (key: ArrowKey) => number;
  select: (row: Row) => void;
  /** Left out, the list has no use for Escape. */
  close?: (() => void) | undefined;
}

function actionFor<Row>(key: string, target: KeyTarget<Row>): (() => void) | undefined {
  const { rows, activeIndex: currentIndex, setActiveIndex, select } = target;
  if (key === "Escape") return target.close;
  if (key === "ArrowUp" || key === "ArrowDown") {
    const next = target.getNextIndex?.(key) ?? getNextActiveIndex({ currentIndex, itemCount: rows.length, key });
    return next === -1 ? undefined : () => setActiveIndex(next);
  }
  const row = rows[currentIndex];
  // Enter presses the button or link that has the focus, and chooses a row otherwise.
  return key === "Enter" && row && !isControlFocused() ? () => select(row) : undefined;
}

/**
 * What the keys of a text field do to the list that belongs to it. Answers true when it handled the key. The field must
 * not get it then: it would submit the choice once more.
 */
export function dispatchDesktopKey<Row>(
  target: KeyTarget<Row>,
  key: string,
  event: { preventDefault: () => void; stopPropagation?: () => void },
): boolean {
  const action = actionFor(key, target);
  if (!action) return false;
  event.preventDefault();
  event.stopPropagation?.();
  action();
  return true;
}
