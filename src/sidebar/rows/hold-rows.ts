import { createContext, use, useEffect } from "react";

/** Gives back what ends it. */
type HoldRows = () => () => void;

/** Given by a list whose rows change places by themselves. */
export const HoldRowsContext = createContext<HoldRows | null>(null);

/**
 * Keeps the rows of the list in their places while one has a menu or a dialog open. In another group it would be a new
 * row, and what is open would go, with all that was typed there: that happens whenever an agent comes to its end.
 */
export function useHoldRows(isHeld: boolean): void {
  const hold = use(HoldRowsContext);
  useEffect(() => (isHeld ? hold?.() : undefined), [isHeld, hold]);
}
