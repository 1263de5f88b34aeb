/*
 * Reads a slice of the app's one create-flow store through `useStoreWhileActive`, with an optional
 * comparison of slices.
 */
import { useStoreWhileActive } from "@/device/panel-activity";
import { createFlowStore, type CreateFlowStore } from "./create-flow-store";

export function useCreateFlowStore<Slice>(
  select: (state: CreateFlowStore) => Slice,
  isEqual?: (before: Slice, after: Slice) => boolean,
): Slice {
  return useStoreWhileActive(createFlowStore, select, isEqual);
}
