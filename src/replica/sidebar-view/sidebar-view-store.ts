import { createStore, type StoreApi } from "zustand/vanilla";
import { keepStore } from "@/base/keep-store";
import type { KeyValueStore } from "@/base/key-value-store";
import { toggleItem } from "@/base/toggle-item";
import { keyValueStore } from "@/device/key-value-store";
import { workspaceLabelKey } from "@/protocol/workspace-labels";
import {
  DEFAULT_SIDEBAR_VIEW,
  migrateSidebarViewState,
  SIDEBAR_UNLABELLED_LABEL_KEY,
  type SidebarGroupMode,
  type SidebarViewState,
} from "./sidebar-view-state";

const STORAGE_KEY = "sidebar-view";
/** Where earlier versions kept the view. It is read while nothing lies under the new key, and stays. */
const FORMER_STORAGE_KEY = "sidebar-group-mode";

export interface SidebarViewStore extends SidebarViewState {
  setGroupMode: (mode: SidebarGroupMode) => void;
  toggleHostFilter: (serverId: string) => void;
  clearHostFilters: () => void;
  toggleProjectFilter: (viewKey: string) => void;
  clearProjectFilters: () => void;
  /** By the label's name; the empty text stands for workspaces without labels. */
  toggleLabelFilter: (name: string) => void;
  clearLabelFilter: () => void;
  /** Drops the labels that are not among these names any more. */
  reconcileLabelFilter: (names: readonly string[]) => void;
  /** Drops the hosts that are not among these any more. */
  reconcileHostFilters: (serverIds: readonly string[]) => void;
}

function readingFormerKey(storage: KeyValueStore): KeyValueStore {
  return {
    getItem: async (key) => (await storage.getItem(key)) ?? (await storage.getItem(FORMER_STORAGE_KEY)),
    setItem: (key, value) => storage.setItem(key, value),
    removeItem: (key) => storage.removeItem(key),
  };
}

export function createSidebarViewStore(storage: KeyValueStore): StoreApi<SidebarViewStore> {
  const store = createStore<SidebarViewStore>()((set) => ({
    ...DEFAULT_SIDEBAR_VIEW,
    setGroupMode: (groupMode) => set({ groupMode }),
    toggleHostFilter: (serverId) => set(({ hostFilters }) => ({ hostFilters: toggleItem(hostFilters, serverId) })),
    clearHostFilters: () => set({ hostFilters: [] }),
    toggleProjectFilter: (key) => set(({ projectFilters }) => ({ projectFilters: toggleItem(projectFilters, key) })),
    clearProjectFilters: () => set({ projectFilters: [] }),
    toggleLabelFilter: (name) =>
      set(({ labelFilter: { labels } }) => ({ labelFilter: { labels: toggleItem(labels, workspaceLabelKey(name)) } })),
    clearLabelFilter: () => set({ labelFilter: { labels: [] } }),
    reconcileLabelFilter(names) {
      const known = new Set([SIDEBAR_UNLABELLED_LABEL_KEY, ...names.map(workspaceLabelKey)]);
      set((state) => {
        const labels = state.labelFilter.labels.filter((key) => known.has(key));
        return labels.length === state.labelFilter.labels.length ? state : { labelFilter: { labels } };
      });
    },
    reconcileHostFilters: (serverIds) =>
      set((state) => {
        const hostFilters = state.hostFilters.filter((id) => serverIds.includes(id));
        return hostFilters.length === state.hostFilters.length ? state : { hostFilters };
      }),
  }));
  keepStore(store, {
    storage: readingFormerKey(storage),
    key: STORAGE_KEY,
    version: 6,
    select: ({ groupMode, hostFilters, projectFilters, labelFilter }): SidebarViewState => ({
      groupMode,
      hostFilters,
      projectFilters,
      labelFilter,
    }),
    parse: migrateSidebarViewState,
  });
  return store;
}

let store: StoreApi<SidebarViewStore> | undefined;

/** The instance that the app uses. It reads what is kept when it is first asked for. */
export function getSidebarViewStore(): StoreApi<SidebarViewStore> {
  return (store ??= createSidebarViewStore(keyValueStore));
}
