/*
 * Lets a component read a slice of the shared draft store.
 */
import { useStore } from "zustand";
import { getDraftStore, type DraftStore } from "./draft-store.ts";

export function useDraftStore<Slice>(select: (state: DraftStore) => Slice): Slice {
  return useStore(getDraftStore(), select);
}
