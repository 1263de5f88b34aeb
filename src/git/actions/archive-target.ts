import type { WorktreeArchiveRisk } from "@/host-runtime/archiving/archive-risk";
import type { GitCheckoutStatus } from "@/replica/checkout/checkout-status";
import type { WorkspaceDescriptor } from "@/session/workspace-descriptors";
import { resolveWorkspaceMapKeyByIdentity } from "@/session/workspace-identity";

interface Lookup {
  /** All workspaces of the host. */
  workspaces: ReadonlyMap<string, WorkspaceDescriptor> | undefined;
  /** The workspace on screen, if it is one of this host's. */
  activeWorkspaceId: string | null;
  workspaceDirectory: string;
}

/** Which workspace "archive" means: the one on screen, or else the first that has this directory. */
export function resolveArchiveWorkspaceDescriptor(lookup: Lookup): WorkspaceDescriptor | null {
  const { workspaces, activeWorkspaceId, workspaceDirectory } = lookup;
  const key = resolveWorkspaceMapKeyByIdentity({ workspaces, workspaceId: activeWorkspaceId });
  if (key !== null) return workspaces?.get(key) ?? null;
  if (!workspaceDirectory) return null;
  return [...(workspaces?.values() ?? [])].find((each) => each.workspaceDirectory === workspaceDirectory) ?? null;
}

/** What git has just said goes before what the workspace's record says. */
export function readArchiveRisk(
  workspace: WorkspaceDescriptor | null,
  status: GitCheckoutStatus | null,
): WorktreeArchiveRisk {
  return {
    isDirty: status?.isDirty ?? workspace?.gitRuntime?.isDirty,
    aheadOfOrigin: status?.aheadOfOrigin ?? workspace?.gitRuntime?.aheadOfOrigin,
    diffStat: workspace?.diffStat,
  };
}

/**
 * A worktree stays while either risk is undefined, since nothing is known of it yet. Null is an answer: there is
 * nothing to tell.
 */
export function canArchiveWorkspace(workspace: WorkspaceDescriptor | null, risk: WorktreeArchiveRisk): boolean {
  if (!workspace) return false;
  return workspace.workspaceKind !== "worktree" || (risk.isDirty !== undefined && risk.aheadOfOrigin !== undefined);
}
