/*
 * Turns keyboard actions into changes to one workspace's tabs. The caller hands in the tabs in
 * their shown order and the id of the active one; the handler finds its tab in that list and
 * passes the choice on to showTab or closeTab. No state is kept here.
 */
import type { WorkspacePaneTabDescriptor } from "@/panels/panes/pane-state";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import { buildWorkspaceKey, type WorkspacePlace } from "@/session/workspace-identity";
import { useKeyboardActionHandler } from "@/ui/keyboard/use-keyboard-action-handler";
import { closeTab, showTab } from "./shown-tabs";

interface Options {
  place: WorkspacePlace;
  tabs: readonly WorkspacePaneTabDescriptor[];
  activeTabId: string | null;
  /** The workspace is the one on screen. */
  enabled: boolean;
}

/** Lets the keyboard choose and close the tabs of a workspace, and leave nothing else on screen. */
export function useTabKeys({ place, tabs, activeTabId, enabled }: Options): void {
  const workspaceKey = buildWorkspaceKey(place);
  // Without a match this is -1, and relative steps then start from the first tab.
  const active = tabs.findIndex(({ tabId }) => tabId === activeTabId);
  const show = (tab: WorkspacePaneTabDescriptor | undefined) => tab && showTab(workspaceKey, tab.target);
  useKeyboardActionHandler({
    handlerId: `workspace-tab-actions:${workspaceKey}`,
    actions: [
      "workspace.tab.navigate-index",
      "workspace.tab.navigate-relative",
      "workspace.tab.close-current",
      "workspace.focus.toggle",
    ],
    enabled,
    priority: 100,
    // index counts from 1, so 3 shows tabs[2]. Relative steps wrap both ways: with three tabs, (2
    // + 1) % 3 is 0, and (0 - 1) % 3 is -1, which at() reads as the last. Without tabs the
    // remainder is NaN, at() gives undefined and show does nothing.
    handle({ id, index = 1, delta = 0 }) {
      if (id === "workspace.tab.navigate-index") show(tabs[index - 1]);
      else if (id === "workspace.tab.navigate-relative") show(tabs.at((Math.max(active, 0) + delta) % tabs.length));
      else if (id === "workspace.focus.toggle") getPanelStore().getState().toggleFocusMode();
      else if (activeTabId !== null && tabs[active]?.kind !== "agent") closeTab(workspaceKey, activeTabId);
      return true;
    },
  });
}
