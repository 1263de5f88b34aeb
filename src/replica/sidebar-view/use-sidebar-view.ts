/*
 * Subscribes a component to the slice that `select` takes from the shared view.
 */
import { useStore } from "zustand";
import { getSidebarViewStore, type SidebarViewStore } from "./sidebar-view-store";

export function useSidebarView<Slice>(select: (state: SidebarViewStore) => Slice): Slice {
  return useStore(getSidebarViewStore(), select);
}
