import type { WorkspaceTabTarget } from "@/session/workspace-tabs/workspace-tab-target";
import type { ExplorerTab } from "../panel-state/explorer-tab";

export interface ExplorerView {
  /** What the panels' state calls it. */
  tab: ExplorerTab;
  /** What commands and keys call it. */
  command: "changes" | "files" | "pull-request";
  target: WorkspaceTabTarget;
  needsGit: boolean;
}

/** In the order in which they are offered. Keys, menus and the command center take them from here. */
export const explorerViews: readonly ExplorerView[] = [
  { tab: "changes", command: "changes", target: { kind: "changes_tree" }, needsGit: true },
  { tab: "files", command: "files", target: { kind: "files" }, needsGit: false },
  { tab: "pr", command: "pull-request", target: { kind: "pull_request" }, needsGit: true },
];

/** Whether a workspace can show it now. */
export const isExplorerViewOffered = ({ needsGit }: ExplorerView, isGit: boolean): boolean => isGit || !needsGit;

export function getExplorerView(name: ExplorerTab | ExplorerView["command"]): ExplorerView {
  const view = explorerViews.find(({ tab, command }) => tab === name || command === name);
  if (!view) throw new Error(`The explorer has no view ${name}`);
  return view;
}
