import { isRecord } from "@/base/is-record";

/** What a tab in a row of tabs carries, both dragged and dropped on. */
export interface WorkspaceTabDragData {
  kind: "workspace-tab";
  paneId: string;
  tabId: string;
}

/** What lies over the content of each pane while a tab is dragged. */
export interface SplitPaneDropData {
  kind: "split-pane-drop";
  paneId: string;
}

export function asDragOverData(data: unknown): WorkspaceTabDragData | SplitPaneDropData | null {
  if (!isRecord(data) || typeof data.paneId !== "string") return null;
  const { kind, paneId, tabId } = data;
  if (kind === "split-pane-drop") return { kind, paneId };
  return kind === "workspace-tab" && typeof tabId === "string" ? { kind, paneId, tabId } : null;
}

export function asWorkspaceTabDragData(data: unknown): WorkspaceTabDragData | null {
  const known = asDragOverData(data);
  return known?.kind === "workspace-tab" ? known : null;
}

export const buildSplitDropZoneId = (paneId: string) => `split-pane-drop:${paneId}`;
