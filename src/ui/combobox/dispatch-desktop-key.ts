import type { OverlayKeyEvent } from "../overlays/overlay-stack";
import { getNextActiveIndex } from "./active-index";
import type { ComboboxOption } from "./combobox-options";

interface ComboboxKeyTarget {
  rows: readonly ComboboxOption[];
  activeIndex: number;
  setActiveIndex: (index: number) => void;
  select: (id: string) => void;
  close: () => void;
  /** The focus is on a button or link, which Enter is for then. */
  isControlFocused: boolean;
}

function actionFor(key: string, target: ComboboxKeyTarget): (() => void) | undefined {
  const { rows, activeIndex, setActiveIndex, select, close, isControlFocused } = target;
  if (key === "Escape") return close;
  if (rows.length > 0 && (key === "ArrowUp" || key === "ArrowDown"))
    return () => setActiveIndex(getNextActiveIndex({ currentIndex: activeIndex, itemCount: rows.length, key }));
  const row = rows[activeIndex] ?? rows[0];
  return key === "Enter" && row && !isControlFocused ? () => select(row.id) : undefined;
}

/** Answers true when it handled the key. The field must not get it then: it would submit the choice once more. */
export function dispatchDesktopKey(event: OverlayKeyEvent, target: ComboboxKeyTarget): boolean {
  const action = actionFor(event.key, target);
  if (!action) return false;
  event.preventDefault();
  event.stopPropagation();
  action();
  return true;
}
