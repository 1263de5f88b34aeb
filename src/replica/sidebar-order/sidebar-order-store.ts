import { create } from "zustand";
import { persist } from "zustand/middleware";
import { createValidatedPersistStorage } from "@/base/validated-persist-storage";
import { keyValueStore } from "@/device/key-value-store";
import {
  cleanKeys,
  migrateSidebarOrderState,
  StoredSidebarOrderSchema,
  type SidebarOrderState,
} from "./sidebar-order-state";

export type { SidebarOrderState };

interface SidebarOrderStore extends SidebarOrderState {
  getProjectOrder: () => string[];
  getPinnedWorkspaceOrder: () => string[];
  getWorkspaceOrder: (projectViewKey: string) => string[];
  setProjectOrder: (order: readonly string[]) => void;
  setPinnedWorkspaceOrder: (order: readonly string[]) => void;
  setWorkspaceOrder: (projectViewKey: string, order: readonly string[]) => void;
}

const noKeys: string[] = [];

/** In which order the person wants projects and workspaces. Keeps the places of those that are gone. */
export const useSidebarOrderStore = create<SidebarOrderStore>()(
  persist(
    (set, get) => ({
      projectOrder: [],
      pinnedWorkspaceOrder: [],
      workspaceOrderByProject: {},
      getProjectOrder: () => get().projectOrder,
      getPinnedWorkspaceOrder: () => get().pinnedWorkspaceOrder,
      getWorkspaceOrder: (key) => get().workspaceOrderByProject[key] ?? noKeys,
      setProjectOrder: (order) => set({ projectOrder: cleanKeys(order) }),
      setPinnedWorkspaceOrder: (order) => set({ pinnedWorkspaceOrder: cleanKeys(order) }),
      setWorkspaceOrder(key, order) {
        if (!key.trim()) return;
        set(({ workspaceOrderByProject }) => ({
          workspaceOrderByProject: { ...workspaceOrderByProject, [key]: cleanKeys(order) },
        }));
      },
    }),
    {
      name: "sidebar-project-workspace-order",
      version: 1,
      storage: createValidatedPersistStorage(keyValueStore, StoredSidebarOrderSchema),
      migrate: migrateSidebarOrderState,
      partialize: ({ projectOrder, pinnedWorkspaceOrder, workspaceOrderByProject }) => ({
        projectOrder,
        pinnedWorkspaceOrder,
        workspaceOrderByProject,
      }),
    },
  ),
);
