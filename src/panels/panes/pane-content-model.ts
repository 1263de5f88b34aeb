import type { ComponentType } from "react";
import { buildWorkspaceKey } from "@/session/workspace-identity";
import { getPanelRegistration } from "../registry/panel-registry";
import type { PaneContextValue } from "./pane-context";
import type { WorkspacePaneTabDescriptor } from "./pane-state";

/** A tab's panel, and what the panel is given. */
export interface PaneContentModel {
  /** Another key means a panel of its own. */
  key: string;
  Component: ComponentType;
  paneContextValue: PaneContextValue;
}

export function buildWorkspacePaneContentModel({
  tab: { tabId, kind, target, state },
  ...workspace
}: Omit<PaneContextValue, "tabId" | "target" | "state"> & { tab: WorkspacePaneTabDescriptor }): PaneContentModel {
  return {
    key: `${buildWorkspaceKey(workspace)}:${tabId}`,
    Component: getPanelRegistration(kind).component,
    paneContextValue: { ...workspace, tabId, target, state },
  };
}
