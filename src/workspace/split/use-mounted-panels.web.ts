import { useState } from "react";
import { MOUNTED_TABS } from "@/panels/panes/mounted-panel";
import { deriveWorkspacePaneState, type WorkspacePaneTabDescriptor } from "@/panels/panes/pane-state";
import { useKeptPaneTabs } from "@/panels/panes/use-kept-pane-tabs";
import { deriveMountedTabIds } from "@/panels/panes/use-mounted-tab-set";
import { useModifiedPanelTabIds } from "@/panels/panes/use-panel-instance-attributes";
import type { WorkspacePane } from "@/session/workspace-layout/layout";
import type { WorkspaceTab } from "@/session/workspace-tabs/workspace-tab";
import type { WorkspacePlace } from "@/session/workspace-identity";

export interface PlacedPanel {
  paneId: string;
  tab: WorkspacePaneTabDescriptor;
  /** Whether the pane shows this panel. */
  isActive: boolean;
}

interface Input extends WorkspacePlace {
  panes: readonly WorkspacePane[];
  uiTabs: readonly WorkspaceTab[];
}

/**
 * The panels of all panes that stay mounted, for one layer over the panes: a tab that goes to another pane takes its panel
 * along. Whatever is opened, moved or closed, they keep their order among each other, since an element that moves within
 * its page forgets how far it was scrolled.
 */
export function useMountedPanels({ serverId, workspaceId, panes, uiTabs }: Input): PlacedPanel[] {
  const states = panes.map((pane) => deriveWorkspacePaneState({ pane, tabs: uiTabs }));
  const tabs = useKeptPaneTabs(states.flatMap(({ tabs: own }) => own.map(({ descriptor }) => descriptor)));

  const retainedTabIds = useModifiedPanelTabIds({ serverId, workspaceId, tabIds: tabs.map(({ tabId }) => tabId) });
  /** Of each pane, the ones that were shown last. */
  const [previous, setPrevious] = useState<readonly string[]>([]);
  const mounted = states.flatMap(({ tabs: own, activeTabId }) =>
    deriveMountedTabIds(previous, {
      activeTabId,
      allTabIds: own.map(({ descriptor }) => descriptor.tabId),
      retainedTabIds,
      cap: MOUNTED_TABS,
    }),
  );
  if (mounted.length !== previous.length || mounted.some((tabId, index) => tabId !== previous[index]))
    setPrevious(mounted);

  const placed = mounted.flatMap((tabId): PlacedPanel[] => {
    const tab = tabs.find((each) => each.tabId === tabId);
    const state = states.find(({ pane }) => pane?.tabIds.includes(tabId));
    return tab && state?.pane ? [{ paneId: state.pane.id, tab, isActive: state.activeTabId === tabId }] : [];
  });
  return placed.toSorted((one, other) => (one.tab.key < other.tab.key ? -1 : 1));
}
