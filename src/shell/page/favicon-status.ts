/*
 * Boils many agents and workspaces down to what the page's icon and the dock's badge can show.
 * Agents become one status, and that status and the colour scheme name an image. Workspace
 * statuses take a path of their own and end as a count. Nothing is kept between calls, so the same
 * input gives the same answer.
 */
import type { AggregatedAgent } from "@/host-runtime/across-hosts/aggregated-agents";
import type { WorkspaceDescriptor } from "@/session/workspace-descriptors";

type WorkspaceStatus = WorkspaceDescriptor["status"];

export type FaviconStatus = "none" | "running" | "attention";
export type ColorScheme = "dark" | "light";

type AgentFacts = Pick<AggregatedAgent, "status" | "requiresAttention" | "pendingPermissionCount">;

/** Work under way goes before what waits for the person. */
export function deriveFaviconStatus(agents: readonly AgentFacts[]): FaviconStatus {
  if (agents.some(({ status }) => status === "running")) return "running";
  const waits = agents.some((agent) => agent.requiresAttention || agent.pendingPermissionCount > 0);
  return waits ? "attention" : "none";
}

export function getFaviconPath(scheme: ColorScheme, status: FaviconStatus): string {
  // "none" adds no suffix: "dark" with "none" gives favicon-dark.png, with "running"
  // favicon-dark-running.png. A new status or scheme thus needs an image of that name.
  return `/assets/images/favicon-${scheme}${status === "none" ? "" : `-${status}`}.png`;
}

export function isWorkspaceActionableForDesktopBadge(status: WorkspaceStatus): boolean {
  return status === "attention" || status === "needs_input" || status === "failed";
}

/** Undefined where there is nothing to do: then the dock shows no badge. */
export function deriveMacDockBadgeCountFromWorkspaceStatuses(statuses: readonly WorkspaceStatus[]): number | undefined {
  // A count of 0 is falsy and becomes undefined: ["failed", "done"] gives 1, ["done"] gives
  // undefined.
  return statuses.filter(isWorkspaceActionableForDesktopBadge).length || undefined;
}
