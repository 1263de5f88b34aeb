/*
 * Turns the tabs of one pane into a list of mounted panels, of which only the active one is shown.
 * The ids of the tabs are used twice: to find the modified panels, and then, with these, the
 * active tab and a cap, to choose what stays mounted. The other tabs render nothing.
 */
import { MOUNTED_TABS, MountedPanel, type PanelSurroundings } from "./mounted-panel";
import type { WorkspacePaneTabDescriptor } from "./pane-state";
import { useKeptPaneTabs } from "./use-kept-pane-tabs";
import { useModifiedPanelTabIds } from "./use-panel-instance-attributes";
import { useMountedTabSet } from "./use-mounted-tab-set";

interface Props extends PanelSurroundings {
  paneId: string;
  serverId: string;
  workspaceId: string;
  /** In the order on screen. */
  tabs: readonly WorkspacePaneTabDescriptor[];
  activeTabId: string | null;
  isPaneFocused: boolean;
}

/** Shows the active tab of a pane, and keeps the panels of some others as they were left. */
export function WorkspacePanelHost({
  paneId,
  serverId,
  workspaceId,
  tabs: given,
  activeTabId,
  isPaneFocused,
  ...surroundings
}: Props) {
  const tabs = useKeptPaneTabs(given);
  const tabIds = tabs.map(({ tabId }) => tabId);
  const retainedTabIds = useModifiedPanelTabIds({ serverId, workspaceId, tabIds });
  const { mountedTabIds } = useMountedTabSet({ activeTabId, allTabIds: tabIds, retainedTabIds, cap: MOUNTED_TABS });
  return tabs
    .filter(({ tabId }) => mountedTabIds.has(tabId))
    .map((tab) => {
      // Decides on the focus too: the active panel of an unfocused pane is shown without it, and a
      // panel kept in the background has neither.
      const isActive = tab.tabId === activeTabId;
      return (
        <MountedPanel
          {...surroundings}
          key={tab.key}
          paneId={paneId}
          tab={tab}
          isShown={isActive}
          isFocused={isPaneFocused && isActive}
        />
      );
    });
}
