import { useStore } from "zustand";
import {
  resolveWorkingDiffComparison,
  selectWorkingDiffComparison,
  workingDiffComparisons,
  type ComparedCheckout,
  type WorkingDiffComparison,
} from "./working-diff-comparison";

export function useWorkingDiffComparison(checkout: ComparedCheckout) {
  const comparison = useStore(workingDiffComparisons, (choices) => resolveWorkingDiffComparison(choices, checkout));
  const selectComparison = (wanted: WorkingDiffComparison) => selectWorkingDiffComparison(checkout, wanted);
  return { comparison, selectComparison };
}
