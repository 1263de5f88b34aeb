import type { SidebarWorkspaceEntry } from "../model/workspace-entry";

/** The one running service that a row tells of. */
export interface WorkspaceServiceSummary {
  name: string;
  isUnhealthy: boolean;
}

/** The first one that is unwell, else the first one. */
export function selectWorkspaceServiceSummary(
  scripts: SidebarWorkspaceEntry["scripts"],
): WorkspaceServiceSummary | null {
  const running = scripts.filter(({ lifecycle, type }) => lifecycle === "running" && type === "service");
  const service = running.find(({ health }) => health === "unhealthy") ?? running[0];
  return service ? { name: service.scriptName, isUnhealthy: service.health === "unhealthy" } : null;
}

export function workspaceServiceLabelKey({ isUnhealthy }: WorkspaceServiceSummary) {
  return isUnhealthy ? "workspace.status.serviceUnhealthy" : "workspace.status.serviceRunning";
}
