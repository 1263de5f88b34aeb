import { confirmDialog } from "@/device/confirm-dialog";
import { i18n } from "@/i18n/i18n";
import { sessionStore } from "@/session/session-store";
import type { WorkspacePlace } from "@/session/workspace-identity";

/** What goes with a worktree. Null: it is not known, and then not mentioned. */
export interface WorktreeArchiveRisk {
  isDirty: boolean | null | undefined;
  /** Commits that are not pushed. */
  aheadOfOrigin: number | null | undefined;
  diffStat: { additions: number; deletions: number } | null | undefined;
}

/** Agents of the workspace that are in the middle of something, or wait for an answer. */
export function countWorkingAgents({ serverId, workspaceId }: WorkspacePlace): number {
  const agents = sessionStore.getState().sessions.get(serverId)?.agents.values() ?? [];
  return [...agents].filter(
    (agent) =>
      agent.workspaceId === workspaceId &&
      !agent.archivedAt &&
      (agent.status === "running" || agent.pendingPermissions.length > 0),
  ).length;
}

interface ArchivedEntry {
  archiveHasUncommittedChanges: boolean | null;
  archiveUnpushedCommitCount: number | null;
  diffStat: WorktreeArchiveRisk["diffStat"];
}

/** From the sidebar's record of a workspace. */
export function toWorktreeArchiveRisk(entry: ArchivedEntry): WorktreeArchiveRisk {
  return {
    isDirty: entry.archiveHasUncommittedChanges,
    aheadOfOrigin: entry.archiveUnpushedCommitCount,
    diffStat: entry.diffStat,
  };
}

const texts = "workspace.git.actions.archiveWarning";

/** One line for each thing that would be lost. */
export function buildWorktreeArchiveRiskReasons({ isDirty, aheadOfOrigin, diffStat }: WorktreeArchiveRisk): string[] {
  const { t } = i18n;
  const { additions = 0, deletions = 0 } = diffStat ?? {};
  const counts = [
    ...(additions > 0 ? [t(`${texts}.addedLine${additions === 1 ? "" : "s"}`, { count: additions })] : []),
    ...(deletions > 0 ? [t(`${texts}.deletedLine${deletions === 1 ? "" : "s"}`, { count: deletions })] : []),
  ].join(", ");
  const unpushed = aheadOfOrigin ?? 0;
  return [
    ...((isDirty ?? counts !== "")
      ? [counts ? t(`${texts}.uncommittedChangesWithDiff`, { diffStat: counts }) : t(`${texts}.uncommittedChanges`)]
      : []),
    ...(unpushed > 0 ? [t(`${texts}.unpushedCommit${unpushed === 1 ? "" : "s"}`, { count: unpushed })] : []),
  ];
}

interface ArchiveQuestion {
  workspaceName: string;
  /** Nothing where the folder stays. */
  worktree: WorktreeArchiveRisk | undefined;
  workingAgents: number;
  /** A link to the worktree, where its host can bring it back. */
  link?: string | undefined;
}

/** Asks only where something may be lost. */
export async function confirmRiskyArchive({
  workspaceName,
  worktree,
  workingAgents: count,
  link,
}: ArchiveQuestion): Promise<boolean> {
  const reasons = [
    ...(count > 0 ? [i18n.t(`${texts}.workingAgent${count === 1 ? "" : "s"}`, { count })] : []),
    ...(worktree ? buildWorktreeArchiveRiskReasons(worktree) : []),
  ];
  if (reasons.length === 0) return true;
  return confirmDialog({
    title: i18n.t(`${texts}.title`, { workspaceName }),
    message: [...reasons, ...(link ? [i18n.t(`${texts}.keptWork`, { address: link })] : [])].join("\n"),
    confirmLabel: i18n.t(`${texts}.confirm`),
    cancelLabel: i18n.t(`${texts}.cancel`),
    destructive: true,
  });
}
