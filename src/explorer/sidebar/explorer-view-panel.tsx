/*
 * Gives a registered panel the pane context it expects, though no real tab is behind it. Target
 * and state live in this component, while whatever the panel opens goes to the focused pane of the
 * workspace.
 */
import { useState } from "react";
import { openTargetInFocusedPane } from "@/panels/open-targets/open-workspace-target";
import type { ExplorerView } from "@/panels/explorer-sidebar/explorer-views";
import { PaneProvider } from "@/panels/panes/pane-context";
import { getPanelRegistration } from "@/panels/registry/panel-registry";
import { createWorkspaceFileTabTarget, type WorkspaceTabTarget } from "@/session/workspace-tabs/workspace-tab-target";
import type { CompactExplorerSidebarHostModel } from "@/panels/explorer-sidebar/compact-explorer-model";

interface Props extends CompactExplorerSidebarHostModel {
  view: ExplorerView;
  /** Called before something opens in the workspace. */
  onLeave: () => void;
}

/** The panel that a tab of this view would show, without a tab. What it keeps is kept for as long as it is mounted. */
export function ExplorerViewPanel({ view, serverId, workspaceId, persistenceKey, onLeave }: Props) {
  // The view's target is only the starting value: a later `view` prop would not replace it, so
  // each view needs its own mounted instance.
  const [target, setTarget] = useState<WorkspaceTabTarget>(view.target);
  const [state, setState] = useState<unknown>();
  // The component follows the kind of the view, not of the current target, so retargeting changes
  // what the panel is given but not which panel it is.
  const { component: Panel } = getPanelRegistration(view.target.kind);
  // Leaving comes first, so that a covering explorer has made way before the target opens.
  function open(next: WorkspaceTabTarget): void {
    onLeave();
    openTargetInFocusedPane(persistenceKey, next);
  }
  return (
    <PaneProvider
      value={{
        serverId,
        workspaceId,
        host: "main",
        tabId: `explorer-${view.tab}`,
        target,
        state,
        fileNavigationRevision: 0,
        openTab: open,
        openPreferredTarget: open,
        closeCurrentTab: onLeave,
        retargetCurrentTab: setTarget,
        setCurrentTabState: setState,
        openFileInWorkspace: ({ location }) => open(createWorkspaceFileTabTarget(location)),
      }}
    >
      <Panel />
    </PaneProvider>
  );
}
