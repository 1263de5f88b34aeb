/*
 * Keeps the folded parts of the sidebar in a zustand store and in key-value storage. Each toggle
 * works out the next state from the current one, and `select` picks the three fields to keep,
 * without the functions. A stored record comes back through a lenient parser that returns only the
 * fields it could read.
 */
import { z } from "zod";
import { createStore, type StoreApi } from "zustand/vanilla";
import { keepStore } from "@/base/keep-store";
import type { KeyValueStore } from "@/base/key-value-store";
import { toggleItem } from "@/base/toggle-item";
import { keyValueStore } from "@/device/key-value-store";

/** Which parts of the sidebar's list are folded. */
export interface SidebarCollapsedSections {
  /** View keys. */
  collapsedProjectKeys: readonly string[];
  /** Where the list is grouped by status: the names of the buckets. */
  collapsedWorkspaceGroupKeys: readonly string[];
  collapsedPinned: boolean;
}

export interface SidebarSectionsStore extends SidebarCollapsedSections {
  toggleProjectCollapsed: (viewKey: string) => void;
  toggleWorkspaceGroupCollapsed: (groupKey: string) => void;
  togglePinnedCollapsed: () => void;
}

/**
 * The catch sits on each field, so a damaged one reads as undefined and does not fail the record:
 * with a plain text for the projects and ["done"] for the groups, the groups still come through.
 */
const storedKeys = z.array(z.string()).optional().catch(undefined);
const StoredSectionsSchema = z.object({
  collapsedProjectKeys: storedKeys,
  collapsedWorkspaceGroupKeys: storedKeys,
  /** What the groups were called earlier. */
  collapsedStatusGroupKeys: storedKeys,
  collapsedPinned: z.boolean().optional().catch(undefined),
});

function parseStoredSections(stored: unknown): Partial<SidebarCollapsedSections> {
  const sections = StoredSectionsSchema.safeParse(stored).data ?? {};
  const { collapsedProjectKeys, collapsedPinned } = sections;
  // The current name wins even with an empty list, as ?? passes over null and undefined alone.
  // Otherwise groups that were all unfolded would fold again from an older list.
  const collapsedWorkspaceGroupKeys = sections.collapsedWorkspaceGroupKeys ?? sections.collapsedStatusGroupKeys;
  // Unread fields are left out instead of being set to undefined, which would overwrite a value
  // when spread over a state. An empty list is truthy and stays; a false `collapsedPinned` needs
  // the comparison with undefined to stay.
  return {
    ...(collapsedProjectKeys && { collapsedProjectKeys }),
    ...(collapsedWorkspaceGroupKeys && { collapsedWorkspaceGroupKeys }),
    ...(collapsedPinned !== undefined && { collapsedPinned }),
  };
}

export function createSidebarSectionsStore(storage: KeyValueStore): StoreApi<SidebarSectionsStore> {
  const store = createStore<SidebarSectionsStore>()((set) => ({
    collapsedProjectKeys: [],
    collapsedWorkspaceGroupKeys: [],
    collapsedPinned: false,
    toggleProjectCollapsed: (key) =>
      set(({ collapsedProjectKeys: keys }) => ({ collapsedProjectKeys: toggleItem(keys, key) })),
    toggleWorkspaceGroupCollapsed: (key) =>
      set(({ collapsedWorkspaceGroupKeys: keys }) => ({ collapsedWorkspaceGroupKeys: toggleItem(keys, key) })),
    togglePinnedCollapsed: () => set(({ collapsedPinned }) => ({ collapsedPinned: !collapsedPinned })),
  }));
  keepStore(store, {
    storage,
    key: "sidebar-collapsed-sections",
    version: 0,
    select: ({ collapsedProjectKeys, collapsedWorkspaceGroupKeys, collapsedPinned }): SidebarCollapsedSections => ({
      collapsedProjectKeys,
      collapsedWorkspaceGroupKeys,
      collapsedPinned,
    }),
    parse: parseStoredSections,
  });
  return store;
}

let store: StoreApi<SidebarSectionsStore> | undefined;

/** The instance that the app uses. It reads what is kept when it is first asked for. */
export function getSidebarSectionsStore(): StoreApi<SidebarSectionsStore> {
  return (store ??= createSidebarSectionsStore(keyValueStore));
}
