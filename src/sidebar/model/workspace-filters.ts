import { workspaceLabelKey } from "@/protocol/workspace-labels";
import { SIDEBAR_UNLABELLED_LABEL_KEY } from "@/replica/sidebar-view/sidebar-view-state";
import type { SidebarProject } from "./sidebar-projects";
import type { SidebarWorkspaceEntries } from "./workspace-entries";
import type { SidebarWorkspaceEntry } from "./workspace-entry";

const noFilters: readonly string[] = [];

/** The chosen projects that are still there. When none of them is, everything is shown rather than nothing. */
export function resolveActiveProjectFilters(
  stored: readonly string[],
  projects: readonly SidebarProject[],
): readonly string[] {
  if (stored.length === 0) return noFilters;
  const viewKeys = new Set(projects.map(({ viewKey }) => viewKey));
  const active = stored.filter((key) => viewKeys.has(key));
  return active.length > 0 ? active : noFilters;
}

function hasOneOf({ labels }: SidebarWorkspaceEntry, wanted: ReadonlySet<string>): boolean {
  const keys = labels.map(workspaceLabelKey).filter((key) => key !== "");
  return keys.length > 0 ? keys.some((key) => wanted.has(key)) : wanted.has(SIDEBAR_UNLABELLED_LABEL_KEY);
}

interface Filters {
  /** View keys. */
  projects: readonly string[];
  /** Label keys. */
  labels: readonly string[];
}

/** The entries that pass both filters; the very same map without any. */
export function filterWorkspaceEntries(entries: SidebarWorkspaceEntries, filters: Filters): SidebarWorkspaceEntries {
  if (filters.projects.length === 0 && filters.labels.length === 0) return entries;
  const projects = new Set(filters.projects);
  const labels = new Set(filters.labels);
  const passes = (entry: SidebarWorkspaceEntry) =>
    (projects.size === 0 || projects.has(entry.projectViewKey)) && (labels.size === 0 || hasOneOf(entry, labels));
  return new Map([...entries].filter(([, entry]) => passes(entry)));
}

interface ProjectFilters {
  /** View keys. */
  chosen: readonly string[];
  /** The workspaces that a label filter lets through; null without one. */
  labelledKeys: readonly string[] | null;
}

/** The projects to show. Labels also thin out their workspaces, and a project without any left goes. */
export function filterProjects(
  projects: readonly SidebarProject[],
  { chosen, labelledKeys }: ProjectFilters,
): readonly SidebarProject[] {
  const listed = chosen.length === 0 ? projects : projects.filter(({ viewKey }) => chosen.includes(viewKey));
  if (!labelledKeys) return listed;
  const labelled = new Set(labelledKeys);
  return listed.flatMap((project) => {
    const workspaces = project.workspaces.filter(({ workspaceKey }) => labelled.has(workspaceKey));
    if (workspaces.length === project.workspaces.length) return workspaces.length > 0 ? project : [];
    return workspaces.length > 0 ? { ...project, workspaces } : [];
  });
}
