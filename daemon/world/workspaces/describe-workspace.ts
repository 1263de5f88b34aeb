import { basename } from "node:path";
import {
  deriveWorkspaceStateBucket,
  getWorkspaceStateBucketPriority,
} from "../../../src/protocol/agent-state-bucket.ts";
import type { AgentSnapshotPayload } from "../../../src/protocol/agent-records.ts";
import type { ProjectPlacementPayload } from "../../../src/protocol/project-records.ts";
import { deriveTerminalActivityStatusBucket, type TerminalInfo } from "../../../src/protocol/terminal-records.ts";
import {
  WorkspaceGitHubRuntimePayloadSchema,
  type WorkspaceDescriptorPayload,
  type WorkspaceStatus,
} from "../../../src/protocol/workspace-records.ts";
import type { CheckoutSummary } from "../checkouts/read-checkout.ts";
import type { ForgeAnswer } from "../forge/forge.ts";
import { describeProject, type Project } from "./projects.ts";
import type { Workspace } from "./workspace.ts";

export interface WorkspaceFacts {
  workspace: Workspace;
  project: Project;
  /** Nothing outside a repository. */
  checkout: CheckoutSummary | undefined;
  /** Git can't say what is in the folder. */
  isRefused: boolean;
  /** Nothing until the forge has been asked. */
  forgeAnswer: ForgeAnswer | undefined;
  /** All that is committed is in another branch of the remote by now. */
  isMerged: boolean;
  /** Without the archived ones. */
  agents: readonly AgentSnapshotPayload[];
  terminals: readonly TerminalInfo[];
  labels: string[];
  scripts: WorkspaceDescriptorPayload["scripts"];
}

export function describeWorkspace(facts: WorkspaceFacts): WorkspaceDescriptorPayload {
  const { workspace, checkout, forgeAnswer, agents, terminals, labels, scripts } = facts;
  const { projectKey: _key, ...project } = describeProject(facts.project);
  const { status, since } = summarize(agents, terminals);
  const lastActivity = agents
    .map(({ updatedAt }) => updatedAt)
    .toSorted()
    .at(-1);
  return {
    ...project,
    id: workspace.id,
    workspaceDirectory: workspace.directory,
    worktreeSlug: workspace.isWorktree ? basename(workspace.directory) : undefined,
    workspaceKind: workspace.isWorktree ? "worktree" : checkout ? "local_checkout" : "directory",
    name: checkout?.branch ?? basename(workspace.directory),
    title: workspace.title,
    pinnedAt: workspace.pinnedAt,
    labels,
    archivingAt: null,
    status,
    statusEnteredAt: since,
    activityAt: lastActivity ?? workspace.createdAt,
    diffStat: checkout?.diffStat,
    scripts,
    gitRuntime: checkout && {
      currentBranch: checkout.branch,
      remoteUrl: checkout.remoteUrl,
      isRuvakOwnedWorktree: workspace.isWorktree,
      isDirty: checkout.isDirty,
      aheadBehind: checkout.aheadBehind,
      // What archiving may lose, also of a branch that was never pushed.
      aheadOfOrigin: facts.isMerged ? 0 : checkout.unpushed,
      behindOfOrigin: checkout.behindOfOrigin,
    },
    // Clients show the changes of what has this, and there the reason.
    ...(facts.isRefused && { gitRuntime: {} }),
    ...(forgeAnswer?.status && {
      forge: forgeAnswer.forge,
      githubRuntime: WorkspaceGitHubRuntimePayloadSchema.parse({
        featuresEnabled: forgeAnswer.githubFeaturesEnabled,
        pullRequest: forgeAnswer.status,
      }),
    }),
    project: placeInProject(facts),
  };
}

export function placeInProject({
  workspace,
  project,
  checkout,
}: Pick<WorkspaceFacts, "workspace" | "project" | "checkout">): ProjectPlacementPayload {
  const { projectKey = project.id, projectDisplayName: projectName } = describeProject(project);
  const placement = { projectKey, projectName, workspaceName: workspace.title ?? checkout?.branch ?? workspace.branch };
  const cwd = workspace.directory;
  if (!checkout) return { ...placement, checkout: placeOutsideGit(cwd) };
  const { branch: currentBranch, remoteUrl, worktreeRoot, mainRoot: mainRepoRoot } = checkout;
  const isRuvakOwnedWorktree = workspace.isWorktree;
  const fields = { cwd, isGit: true as const, currentBranch, remoteUrl, worktreeRoot, mainRepoRoot };
  return { ...placement, checkout: { ...fields, isRuvakOwnedWorktree } };
}

export function placeOutsideGit(cwd: string): Extract<ProjectPlacementPayload["checkout"], { isGit: false }> {
  const nothing = { currentBranch: null, remoteUrl: null, worktreeRoot: null, mainRepoRoot: null };
  return { cwd, isGit: false, isRuvakOwnedWorktree: false, ...nothing };
}

/** The agent or terminal that needs a person most speaks for all. */
function summarize(
  agents: readonly AgentSnapshotPayload[],
  terminals: readonly TerminalInfo[],
): { status: WorkspaceStatus; since: string | null } {
  const [first] = [
    ...agents.map((agent) => ({
      status: deriveWorkspaceStateBucket({ ...agent, pendingPermissionCount: agent.pendingPermissions.length }),
      since: agent.updatedAt,
    })),
    ...terminals.flatMap(({ activity }) => {
      const status = deriveTerminalActivityStatusBucket(activity);
      return status && activity ? { status, since: new Date(activity.changedAt).toISOString() } : [];
    }),
  ].toSorted(
    (one, other) => getWorkspaceStateBucketPriority(one.status) - getWorkspaceStateBucketPriority(other.status),
  );
  return first ?? { status: "done", since: null };
}
