import type { ReactNode } from "react";
import type { HostBadgeModel } from "@/host-runtime/hosts/host-appearance";
import type { SidebarModel } from "../model/sidebar-model-provider";

/** What the sidebar tells its list. */
export interface SidebarWorkspaceListProps extends Pick<
  SidebarModel,
  | "groupMode"
  | "projects"
  | "pinnedGroups"
  | "workspaceGroups"
  | "workspaceEntriesByKey"
  | "projectIconTargets"
  | "collapsedProjectKeys"
> {
  hasProjectsBeforeFilter: boolean;
  hasActiveProjectFilter: boolean;
  /** The numbers by which the keyboard leads to them. */
  shortcutIndexByWorkspaceKey: ReadonlyMap<string, number>;
  /** Called before a press leads to a workspace. */
  onWorkspacePress: (() => void) | undefined;
  onAddProject: () => void;
  onImportSession: (() => void) | undefined;
  listHeaderComponent: ReactNode;
}

/** The same for both ways of grouping, with what they have in common worked out. Everything in it keeps its identity. */
export interface WorkspaceListProps extends SidebarWorkspaceListProps {
  /** Images by the view keys of their projects. */
  iconByViewKey: ReadonlyMap<string, string | null>;
  hostBadgeByServerId: ReadonlyMap<string, HostBadgeModel>;
  /** Empty while nobody holds the key that brings the numbers up. */
  numbersByKey: ReadonlyMap<string, number>;
  /** Some filter for hosts, projects or labels is set. */
  hasFilter: boolean;
  /** There are projects, but none that the labels let through. */
  isFilterEmpty: boolean;
}
