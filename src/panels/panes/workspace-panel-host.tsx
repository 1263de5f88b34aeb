import { useState } from "react";
import { RenderProfile } from "@/rich-text/render-profile";
import { RetainedPanel } from "@/ui/retained-panel";
import type { PaneContentModel } from "./pane-content-model";
import { keepPaneTabDescriptors, type WorkspacePaneTabDescriptor } from "./pane-state";
import { useModifiedPanelTabIds } from "./use-panel-instance-attributes";
import { useMountedTabSet } from "./use-mounted-tab-set";
import { WorkspacePaneContent } from "./workspace-pane-content";

/** So many tabs of a pane stay mounted, and all with unsaved changes. */
const MOUNTED_TABS = 3;

interface Props {
  paneId: string;
  serverId: string;
  workspaceId: string;
  /** In the order on screen. */
  tabs: readonly WorkspacePaneTabDescriptor[];
  activeTabId: string | null;
  isWorkspaceFocused: boolean;
  isPaneFocused: boolean;
  onFocusPane?: (paneId: string) => void;
  buildPaneContentModel: (input: { paneId: string; tab: WorkspacePaneTabDescriptor }) => PaneContentModel;
}

/** Shows the active tab of a pane, and keeps the panels of some others as they were left. */
export function WorkspacePanelHost({
  paneId,
  serverId,
  workspaceId,
  tabs: given,
  activeTabId,
  isWorkspaceFocused,
  isPaneFocused,
  onFocusPane,
  buildPaneContentModel,
}: Props) {
  const [known, setKnown] = useState(given);
  const tabs = keepPaneTabDescriptors(known, given);
  if (tabs !== known) setKnown(tabs);

  const tabIds = tabs.map(({ tabId }) => tabId);
  const retainedTabIds = useModifiedPanelTabIds({ serverId, workspaceId, tabIds });
  const { mountedTabIds } = useMountedTabSet({ activeTabId, allTabIds: tabIds, retainedTabIds, cap: MOUNTED_TABS });
  return tabs
    .filter(({ tabId }) => mountedTabIds.has(tabId))
    .map((tab) => {
      const isActive = tab.tabId === activeTabId;
      return (
        <RetainedPanel key={tab.key} active={isActive}>
          <RenderProfile id={`DesktopMountedTab:${tab.kind}:${tab.tabId}`}>
            <WorkspacePaneContent
              content={buildPaneContentModel({ paneId, tab })}
              isWorkspaceFocused={isWorkspaceFocused}
              isPaneFocused={isPaneFocused && isActive}
              onFocusPane={() => onFocusPane?.(paneId)}
            />
          </RenderProfile>
        </RetainedPanel>
      );
    });
}
