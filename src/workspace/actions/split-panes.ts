/*
 * Passes requests for a new pane on to the layout store and turns a missing result into a message
 * for the person, so that callers need not look at the outcome.
 */
import type { TFunction } from "i18next";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import type { SplitPosition } from "@/session/workspace-layout/layout-tree";

interface Deps {
  workspaceKey: string;
  t: TFunction;
  showError: (message: string) => void;
}

const layouts = () => getWorkspaceLayoutStore().getState();

/** Makes new panes beside others, and says so where there is no room for one. */
export function createPaneSplitter({ workspaceKey, t, showError }: Deps) {
  // Both store calls give the new pane's id, or null when none was made.
  const check = (paneId: string | null) => {
    if (!paneId) showError(t("workspace.tabs.toasts.noRoomForPane"));
  };
  return {
    splitWithTab: (split: { tabId: string; targetPaneId: string; position: SplitPosition }) =>
      check(layouts().splitPane(workspaceKey, split)),
    splitEmpty: (split: { targetPaneId: string; position: SplitPosition }) =>
      check(layouts().splitPaneEmpty(workspaceKey, split)),
  };
}
export type PaneSplitter = ReturnType<typeof createPaneSplitter>;
