import { z } from "zod";
import { workspaceLabelKey } from "@/protocol/workspace-labels";

export type SidebarGroupMode = "project" | "status";

/** Stands among the label keys for workspaces without any label. */
export const SIDEBAR_UNLABELLED_LABEL_KEY = "";

export interface SidebarLabelFilter {
  /** Label keys. */
  labels: readonly string[];
}

/** How the person looks at the list of workspaces. An empty filter lets everything through. */
export interface SidebarViewState {
  groupMode: SidebarGroupMode;
  /** Server ids. */
  hostFilters: readonly string[];
  /** View keys. They stay while their projects are away. */
  projectFilters: readonly string[];
  labelFilter: SidebarLabelFilter;
}

export const DEFAULT_SIDEBAR_VIEW: SidebarViewState = {
  groupMode: "project",
  hostFilters: [],
  projectFilters: [],
  labelFilter: { labels: [] },
};

export function hasActiveSidebarLabelFilter({ labels }: SidebarLabelFilter): boolean {
  return labels.length > 0;
}

/** There was a third mode once, which counts as "project". */
const groupMode = z.enum(["project", "status", "label"]);
const keys = z.array(z.string());
const StoredSidebarViewSchema = z.object({
  groupMode: groupMode.optional().catch(undefined),
  hostFilters: keys.optional().catch(undefined),
  projectFilters: keys.optional().catch(undefined),
  labelFilter: z.object({ labels: keys }).optional().catch(undefined),
  hostFilter: z.string().nullish().catch(undefined),
  groupModeByServerId: z.record(z.string(), groupMode).optional().catch(undefined),
});

/** The view in a stored record of any version: hosts once had a mode each, and one host at most could be chosen. */
export function migrateSidebarViewState(stored: unknown): SidebarViewState {
  const view = StoredSidebarViewSchema.safeParse(stored).data;
  if (!view) return DEFAULT_SIDEBAR_VIEW;
  const modes = Object.values(view.groupModeByServerId ?? {});
  if (modes.length > 0) return { ...DEFAULT_SIDEBAR_VIEW, groupMode: modes.includes("status") ? "status" : "project" };
  return {
    groupMode: view.groupMode === "status" ? "status" : "project",
    hostFilters: view.hostFilters ?? (view.hostFilter ? [view.hostFilter] : []),
    projectFilters: view.projectFilters ?? [],
    labelFilter: { labels: [...new Set(view.labelFilter?.labels.map(workspaceLabelKey))] },
  };
}
