/*
 * Holds the orders of projects and workspaces in a zustand store and ties it to key-value storage
 * through `keepStore`. The setters clean an order and put it in place of the former one; what
 * `select` picks is kept, and `parse` brings a stored record back into that shape. The shared
 * instance is made on the first request.
 */
import { createStore, type StoreApi } from "zustand/vanilla";
import { keepStore, type KeptStore } from "@/base/keep-store";
import type { KeyValueStore } from "@/base/key-value-store";
import { keyValueStore } from "@/device/key-value-store";
import { cleanKeys, migrateSidebarOrderState, type SidebarOrderState } from "./sidebar-order-state";

export type { SidebarOrderState };

export interface SidebarOrderStore extends SidebarOrderState {
  setProjectOrder: (order: readonly string[]) => void;
  setPinnedWorkspaceOrder: (order: readonly string[]) => void;
  setWorkspaceOrder: (projectViewKey: string, order: readonly string[]) => void;
}

export type SidebarOrderStoreApi = StoreApi<SidebarOrderStore> & { kept: KeptStore };

/** In which order the person wants projects and workspaces. Keeps the places of those that are gone. */
export function createSidebarOrderStore(storage: KeyValueStore): SidebarOrderStoreApi {
  const store = createStore<SidebarOrderStore>()((set) => ({
    projectOrder: [],
    pinnedWorkspaceOrder: [],
    workspaceOrderByProject: {},
    setProjectOrder: (order) => set({ projectOrder: cleanKeys(order) }),
    setPinnedWorkspaceOrder: (order) => set({ pinnedWorkspaceOrder: cleanKeys(order) }),
    setWorkspaceOrder(key, order) {
      // The migration drops blank project keys too, so an order set under one would not outlast
      // the next reading.
      if (!key.trim()) return;
      set(({ workspaceOrderByProject }) => ({
        workspaceOrderByProject: { ...workspaceOrderByProject, [key]: cleanKeys(order) },
      }));
    },
  }));
  const kept = keepStore(store, {
    storage,
    key: "sidebar-project-workspace-order",
    version: 1,
    // The migration's schema is strict: a field added here but not there would make it reject the
    // record, and all orders would read as empty.
    select: ({ projectOrder, pinnedWorkspaceOrder, workspaceOrderByProject }): SidebarOrderState => ({
      projectOrder,
      pinnedWorkspaceOrder,
      workspaceOrderByProject,
    }),
    parse: migrateSidebarOrderState,
  });
  return Object.assign(store, { kept });
}

let store: SidebarOrderStoreApi | undefined;

/** The instance that the app uses. It reads what is kept when it is first asked for. */
export function getSidebarOrderStore(): SidebarOrderStoreApi {
  return (store ??= createSidebarOrderStore(keyValueStore));
}
