/*
 * Subscribes a component to the slice that `select` takes from the shared orders.
 */
import { useStore } from "zustand";
import { getSidebarOrderStore, type SidebarOrderStore } from "./sidebar-order-store";

export function useSidebarOrder<Slice>(select: (state: SidebarOrderStore) => Slice): Slice {
  return useStore(getSidebarOrderStore(), select);
}
