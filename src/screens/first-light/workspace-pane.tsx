/*
 * Joins the tab row, the keyboard and the panel host of one workspace around the same list of
 * tabs. The pane comes from the caller and is only read here; choosing, opening and closing go
 * through showTab and closeTab under the workspace's key, and their effect comes back as a new
 * pane.
 */
import { buildWorkspacePaneContentModel } from "@/panels/panes/pane-content-model";
import type { WorkspacePaneState, WorkspacePaneTabDescriptor } from "@/panels/panes/pane-state";
import { WorkspacePanelHost } from "@/panels/panes/workspace-panel-host";
import { buildWorkspaceKey } from "@/session/workspace-identity";
import { createWorkspaceFileTabTarget } from "@/session/workspace-tabs/workspace-tab-target";
import { closeTab, showTab } from "./shown-tabs";
import { TabRow } from "./tab-row";
import { useTabKeys } from "./use-tab-keys";

interface Props {
  serverId: string;
  workspaceId: string;
  pane: WorkspacePaneState;
  isWorkspaceFocused: boolean;
}

function doNothing(): void {}

/** The tabs of a workspace in its one pane. */
export function WorkspacePane({ serverId, workspaceId, pane, isWorkspaceFocused }: Props) {
  const place = { serverId, workspaceId };
  const workspaceKey = buildWorkspaceKey(place);
  const tabs = pane.tabs.map(({ descriptor }) => descriptor);
  useTabKeys({ place, tabs, activeTabId: pane.activeTabId, enabled: isWorkspaceFocused });
  // The actions are bound to the tab the content is built for, not to the active one, so
  // closeCurrentTab closes that tab even if another has been chosen since.
  const buildContent = ({ tab }: { tab: WorkspacePaneTabDescriptor }) =>
    buildWorkspacePaneContentModel({
      ...place,
      tab,
      host: "main",
      fileNavigationRevision: 0,
      openTab: (target) => showTab(workspaceKey, target),
      openPreferredTarget: (target) => showTab(workspaceKey, target),
      openFileInWorkspace: ({ location }) => showTab(workspaceKey, createWorkspaceFileTabTarget(location)),
      closeCurrentTab: () => closeTab(workspaceKey, tab.tabId),
      retargetCurrentTab(target) {
        // Closing comes first. The other way round, a target that has the same tabId would be
        // closed right after it was shown.
        closeTab(workspaceKey, tab.tabId);
        showTab(workspaceKey, target);
      },
      // None of today's panels asks for these.
      setCurrentTabState: doNothing,
      openImportSheet: doNothing,
    });
  return (
    <>
      <TabRow
        {...place}
        tabs={tabs}
        activeTabId={pane.activeTabId}
        onSelect={({ target }) => showTab(workspaceKey, target)}
      />
      <WorkspacePanelHost
        {...place}
        paneId="main"
        tabs={tabs}
        activeTabId={pane.activeTabId}
        isWorkspaceFocused={isWorkspaceFocused}
        isPaneFocused
        buildPaneContentModel={buildContent}
      />
    </>
  );
}
