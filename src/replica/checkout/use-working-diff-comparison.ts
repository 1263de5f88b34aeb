/*
 * Gives a component the comparison in force for a checkout, whether it was chosen by hand, and a
 * way to choose. Both selectors return plain values, so choices for other checkouts cause no new
 * render.
 */
import { useStore } from "zustand";
import {
  findChosenComparison,
  resolveWorkingDiffComparison,
  selectWorkingDiffComparison,
  workingDiffComparisons,
  type ComparedCheckout,
  type WorkingDiffComparison,
} from "./working-diff-comparison";

export function useWorkingDiffComparison(checkout: ComparedCheckout) {
  const comparison = useStore(workingDiffComparisons, (choices) => resolveWorkingDiffComparison(choices, checkout));
  const isChosen = useStore(workingDiffComparisons, (choices) => findChosenComparison(choices, checkout) !== undefined);
  // Stores the choice together with `isDirty` as of this render.
  const selectComparison = (wanted: WorkingDiffComparison) => selectWorkingDiffComparison(checkout, wanted);
  return { comparison, isChosen, selectComparison };
}
