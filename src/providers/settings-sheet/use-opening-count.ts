import { useState } from "react";

/** Grows whenever something opens: what belongs to one opening is told by it from what belongs to the next. */
export function useOpeningCount(isOpen: boolean): number {
  const [known, setKnown] = useState({ isOpen, count: 0 });
  if (known.isOpen === isOpen) return known.count;
  const next = { isOpen, count: known.count + (isOpen ? 1 : 0) };
  setKnown(next);
  return next.count;
}

/** A state that begins anew with each opening. */
export function useStateOfOpening<Value>(opening: number, initial: Value): [Value, (value: Value) => void] {
  const [held, setHeld] = useState({ opening, value: initial });
  return [held.opening === opening ? held.value : initial, (value) => setHeld({ opening, value })];
}
