import { useEffect, useMemo } from "react";
import { useStore } from "zustand";
import { useStoreWithEqualityFn } from "zustand/traditional";
import { shallow } from "zustand/shallow";
import { usePaneContext } from "./pane-context";
import {
  buildPanelInstanceKey,
  getPanelInstanceAttributes,
  modifiedPanels,
  setPanelInstanceAttributes,
  type PanelInstance,
  type PanelInstanceAttributes,
} from "./panel-instance-attributes";

export function usePanelInstanceAttributes(instance: PanelInstance): PanelInstanceAttributes {
  return useStore(modifiedPanels, () => getPanelInstanceAttributes(instance));
}

/** Called by a panel that can hold unsaved changes. It counts as unmodified again when it is gone. */
export function usePublishPanelInstanceAttributes({ modified, suspendPendingSave }: PanelInstanceAttributes): void {
  const { serverId, workspaceId, tabId } = usePaneContext();
  useEffect(() => {
    const instance = { serverId, workspaceId, tabId };
    setPanelInstanceAttributes(instance, { modified, suspendPendingSave });
    return () => setPanelInstanceAttributes(instance, { modified: false });
  }, [serverId, workspaceId, tabId, modified, suspendPendingSave]);
}

/** Those of the tabs that hold unsaved changes. The same set while it stays so. */
export function useModifiedPanelTabIds({
  serverId,
  workspaceId,
  tabIds,
}: Omit<PanelInstance, "tabId"> & { tabIds: readonly string[] }): ReadonlySet<string> {
  const selectModified = (panels: ReadonlyMap<string, PanelInstanceAttributes>) =>
    tabIds.filter((tabId) => panels.has(buildPanelInstanceKey({ serverId, workspaceId, tabId })));
  const modified = useStoreWithEqualityFn(modifiedPanels, selectModified, shallow);
  return useMemo(() => new Set(modified), [modified]);
}
