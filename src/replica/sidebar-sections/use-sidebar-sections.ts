/*
 * Subscribes a component to the slice that `select` takes from the shared folding state.
 */
import { useStore } from "zustand";
import { getSidebarSectionsStore, type SidebarSectionsStore } from "./sidebar-sections-store";

export function useSidebarSections<Slice>(select: (state: SidebarSectionsStore) => Slice): Slice {
  return useStore(getSidebarSectionsStore(), select);
}
