import type { WorkspacePlace } from "@/session/workspace-identity";

/** The numbers by which the keyboard leads to workspaces. */
export interface SidebarShortcutModel {
  /** The first one has number 1. */
  shortcutTargets: readonly WorkspacePlace[];
  shortcutIndexByWorkspaceKey: ReadonlyMap<string, number>;
}

interface Section {
  workspaces: readonly (WorkspacePlace & { workspaceKey: string })[];
  collapsed: boolean;
}

/** There are keys for nine. */
const LIMIT = 9;

/** Numbers the workspaces in the order in which they are drawn, those behind "show more" too. */
export function buildSidebarShortcutModel(sections: readonly Section[]): SidebarShortcutModel {
  const numbered = sections.flatMap(({ workspaces, collapsed }) => (collapsed ? [] : workspaces)).slice(0, LIMIT);
  return {
    shortcutTargets: numbered.map(({ serverId, workspaceId }) => ({ serverId, workspaceId })),
    shortcutIndexByWorkspaceKey: new Map(numbered.map(({ workspaceKey }, index) => [workspaceKey, index + 1])),
  };
}
