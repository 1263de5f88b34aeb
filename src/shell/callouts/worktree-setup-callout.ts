import type { DaemonClient } from "@/client/daemon-client";
import { normalizeLifecycleCommands } from "@/protocol/project-config";
import type { WorkspaceDescriptor } from "@/session/workspace-descriptors";

type ProjectConfigAnswer = Awaited<ReturnType<DaemonClient["readProjectConfig"]>>;

export interface ActiveGitWorkspaceProject {
  projectId: string;
  repoRoot: string;
}

/** Null where no worktrees can be made. */
export function selectActiveGitWorkspaceProject({
  projectKind,
  projectId,
  projectRootPath,
}: Pick<WorkspaceDescriptor, "projectKind" | "projectId" | "projectRootPath">): ActiveGitWorkspaceProject | null {
  const repoRoot = projectRootPath.trim();
  return projectKind === "git" && projectId.trim() && repoRoot ? { projectId, repoRoot } : null;
}

/** Whether the project is known to have no commands that prepare its new worktrees. */
export function shouldShowWorktreeSetupCallout(answer: ProjectConfigAnswer | undefined): boolean {
  return answer?.ok === true && normalizeLifecycleCommands(answer.config?.worktree?.setup).length === 0;
}
