import type { ReactNode } from "react";
import type { HostBadgeModel } from "@/host-runtime/hosts/host-appearance";
import type { SidebarModel } from "../model/sidebar-model-provider";

/** What the sidebar tells its list. */
export interface SidebarWorkspaceListProps extends Pick<
  SidebarModel,
  | "groupMode"
  | "projects"
  | "isIncomplete"
  | "pinnedGroups"
  | "workspaceGroups"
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

/** What both ways of grouping need for their rows. Everything in it keeps its identity. */
export interface WorkspaceListProps extends Omit<SidebarWorkspaceListProps, "listHeaderComponent"> {
  /** The workspace on screen. */
  selectedKey: string | null;
  /** Images by the view keys of their projects. */
  iconByViewKey: ReadonlyMap<string, string | null>;
  hostBadgeByServerId: ReadonlyMap<string, HostBadgeModel>;
  /** Empty unless the key is held that brings the numbers up. */
  numbersByKey: ReadonlyMap<string, number>;
}
