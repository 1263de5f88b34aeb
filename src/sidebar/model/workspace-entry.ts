import { dequal } from "dequal";
import { shortenPath } from "@/base/shorten-path";
import { projectDisplayNameFromProjectId } from "@/replica/projects/project-names";
import { selectPrHintFromStatus } from "@/replica/workspace/pull-request-hint";
import type { WorkspaceStatus } from "@/protocol/workspace-records";
import type { PendingCreateFlow } from "@/session/create-flow/create-flow-store";
import type { WorkspaceAgentActivityEntry } from "@/session/workspace-agent-activity";
import type { WorkspaceDescriptor } from "@/session/workspace-descriptors";
import { buildWorkspaceKey } from "@/session/workspace-identity";

export type SidebarStatusBucket = WorkspaceStatus;

export interface EntryFacts {
  serverId: string;
  workspace: WorkspaceDescriptor;
  projectViewKey: string;
  /** What its agents are doing, as the app itself sees it. */
  activity: WorkspaceAgentActivityEntry | undefined;
  /** When the person has last told a new agent here to start, as long as it is being made. In ms since the epoch. */
  submittedAt: number | undefined;
}

/** The host's own word counts first; then an agent that is only being made, and last what the app sees by itself. */
export function deriveEffectiveWorkspaceStatus({
  workspace: { status, statusEnteredAt },
  activity,
  submittedAt,
}: Pick<EntryFacts, "workspace" | "activity" | "submittedAt">): WorkspaceAgentActivityEntry {
  if (status !== "done") return { status, enteredAt: statusEnteredAt };
  if (submittedAt !== undefined) return { status: "running", enteredAt: new Date(submittedAt) };
  return activity && activity.status !== "done" ? activity : { status, enteredAt: statusEnteredAt };
}

function readBranch(branch: string | null | undefined): string | null {
  const name = branch?.trim();
  return name && name !== "HEAD" ? name : null;
}

/** What the sidebar shows of one workspace. */
export function createSidebarWorkspaceEntry(facts: EntryFacts) {
  const { serverId, workspace, projectViewKey } = facts;
  const { gitRuntime, projectId, scripts } = workspace;
  const { status, enteredAt } = deriveEffectiveWorkspaceStatus(facts);
  return {
    workspaceKey: buildWorkspaceKey({ serverId, workspaceId: workspace.id }),
    serverId,
    workspaceId: workspace.id,
    projectViewKey,
    projectName:
      workspace.projectCustomName ?? (workspace.projectDisplayName || projectDisplayNameFromProjectId(projectId)),
    projectRootPath: workspace.projectRootPath,
    workspaceDirectory: workspace.workspaceDirectory,
    workspaceDirectoryLabel: workspace.worktreeSlug ?? shortenPath(workspace.workspaceDirectory),
    projectKind: workspace.projectKind,
    workspaceKind: workspace.workspaceKind,
    name: workspace.name,
    title: workspace.title,
    pinnedAt: workspace.pinnedAt,
    labels: workspace.labels,
    currentBranch: readBranch(gitRuntime?.currentBranch),
    statusBucket: status,
    statusEnteredAt: enteredAt,
    archivingAt: workspace.archivingAt,
    diffStat: workspace.diffStat,
    prHint: selectPrHintFromStatus(workspace.githubRuntime?.pullRequest, workspace.forge),
    /** Null, here and below: not known. */
    archiveHasUncommittedChanges: gitRuntime?.isDirty ?? null,
    archiveUnpushedCommitCount: gitRuntime?.aheadOfOrigin ?? null,
    scripts,
    hasRunningScripts: scripts.some(({ lifecycle }) => lifecycle === "running"),
  };
}

export type SidebarWorkspaceEntry = ReturnType<typeof createSidebarWorkspaceEntry>;

function withoutForge({ prHint, ...entry }: SidebarWorkspaceEntry) {
  return { ...entry, prHint: prHint && { ...prHint, forge: null } };
}

/** The name of a pull request's forge is not worth another drawing. */
export function areSidebarWorkspaceEntriesEqual(one: SidebarWorkspaceEntry, other: SidebarWorkspaceEntry): boolean {
  return dequal(withoutForge(one), withoutForge(other));
}

export interface PendingStart {
  /** In ms since the epoch. */
  submittedAt: number;
  /** There is an agent, though its conversation is not here yet: that comes when somebody looks at it. */
  isMade: boolean;
}

/** When an agent was last told to start in each workspace, by workspace key. */
export function findPendingStarts(flows: ReadonlyMap<string, PendingCreateFlow>): ReadonlyMap<string, PendingStart> {
  const starts = new Map<string, PendingStart>();
  for (const { serverId, workspaceId, lifecycle, timestamp } of flows.values()) {
    if (!workspaceId || lifecycle === "abandoned") continue;
    const key = buildWorkspaceKey({ serverId, workspaceId });
    const { submittedAt, isMade } = starts.get(key) ?? { submittedAt: 0, isMade: true };
    starts.set(key, { submittedAt: Math.max(timestamp, submittedAt), isMade: isMade && lifecycle === "sent" });
  }
  return starts;
}
