/*
 * Lets components follow the unsaved state that panels report to the shared modifiedPanels store,
 * either for one panel or for a list of tabs.
 */
import { useMemo } from "react";
import { useStore } from "zustand";
import { useStoreWithEqualityFn } from "zustand/traditional";
import { shallow } from "zustand/shallow";
import {
  buildPanelInstanceKey,
  getPanelInstanceAttributes,
  modifiedPanels,
  type PanelInstance,
  type PanelInstanceAttributes,
} from "./panel-instance-attributes";

export function usePanelInstanceAttributes(instance: PanelInstance): PanelInstanceAttributes {
  // A panel without an entry yields one shared constant, so it causes no redraw while others
  // change.
  return useStore(modifiedPanels, () => getPanelInstanceAttributes(instance));
}

/** Which of these tabs hold unsaved changes. It stays the same object until that changes. */
export function useModifiedPanelTabIds({
  serverId,
  workspaceId,
  tabIds,
}: Omit<PanelInstance, "tabId"> & { tabIds: readonly string[] }): ReadonlySet<string> {
  const selectModified = (panels: ReadonlyMap<string, PanelInstanceAttributes>) =>
    tabIds.filter((tabId) => panels.has(buildPanelInstanceKey({ serverId, workspaceId, tabId })));
  // The filter builds a new array each time; the shallow comparison keeps the earlier one while
  // its ids are equal, and the memoised set depends on that.
  const modified = useStoreWithEqualityFn(modifiedPanels, selectModified, shallow);
  return useMemo(() => new Set(modified), [modified]);
}
