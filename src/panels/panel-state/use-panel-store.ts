/*
 * Subscribes a component to the selected part of the panel store.
 */
import { useStore } from "zustand";
import { getPanelStore, type PanelStore } from "./panel-store";

export function usePanelStore<Slice>(select: (state: PanelStore) => Slice): Slice {
  return useStore(getPanelStore(), select);
}
