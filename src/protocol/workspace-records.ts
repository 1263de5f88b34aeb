import { z } from "zod";
import { ProjectKindSchema, ProjectPlacementPayloadSchema } from "./project-records.ts";
import { recordList } from "./record-list.ts";
import { WorktreeSetupDetailSchema } from "./tool-call-detail.ts";
import { WORKSPACE_LABEL_COLORS } from "./workspace-labels.ts";

export const WorkspaceStatusSchema = z.enum(["needs_input", "failed", "running", "attention", "done"]);
export type WorkspaceStatus = z.infer<typeof WorkspaceStatusSchema>;

export const WorkspaceScriptLifecycleSchema = z.enum(["running", "stopped"]);
export const WorkspaceScriptHealthSchema = z.enum(["healthy", "unhealthy"]);

/** A script or service of a workspace, with its live state. */
export const WorkspaceScriptPayloadSchema = z.object({
  scriptName: z.string(),
  type: z.enum(["script", "service"]).default("service"),
  hostname: z.string(),
  port: z.int().positive().nullable(),
  localProxyUrl: z.string().nullish(),
  publicProxyUrl: z.string().nullish(),
  /** The one proxy address of daemons that do not tell local from public. */
  proxyUrl: z.string().nullable().default(null),
  lifecycle: WorkspaceScriptLifecycleSchema,
  /** Null while it has not been probed. */
  health: WorkspaceScriptHealthSchema.nullable(),
  exitCode: z.number().nullable().default(null),
  terminalId: z.string().nullable().default(null),
});
export type WorkspaceScriptPayload = z.infer<typeof WorkspaceScriptPayloadSchema>;

export const WorkspaceGitRuntimePayloadSchema = z.object({
  currentBranch: z.string().nullish(),
  remoteUrl: z.string().nullish(),
  isRuvakOwnedWorktree: z.boolean().optional(),
  isDirty: z.boolean().nullish(),
  /** Against the base branch; the two below are against the branch's own remote. */
  aheadBehind: z.object({ ahead: z.number(), behind: z.number() }).nullish(),
  aheadOfOrigin: z.number().nullish(),
  behindOfOrigin: z.number().nullish(),
});

// Resembles the checkout's pull request in checkout-records.ts, but takes other words and other gaps.
const WorkspacePullRequestSchema = z.object({
  number: z.number().optional(),
  url: z.string(),
  title: z.string(),
  state: z.string(),
  baseRefName: z.string(),
  headRefName: z.string(),
  isMerged: z.boolean(),
  isDraft: z.boolean().optional(),
  mergeable: z.enum(["MERGEABLE", "CONFLICTING", "UNKNOWN"]).optional().catch("UNKNOWN"),
  checks: recordList(
    z.object({
      name: z.string(),
      status: z.enum(["success", "failure", "pending", "skipped", "cancelled"]),
      url: z.string().nullable(),
      workflow: z.string().optional(),
      duration: z.string().optional(),
      traits: z.array(z.string()).optional(),
    }),
  ).optional(),
  checksStatus: z.enum(["none", "pending", "success", "failure"]).optional().catch("none"),
  reviewDecision: z.enum(["approved", "changes_requested", "pending"]).nullish().catch(null),
  repoOwner: z.string().optional(),
  repoName: z.string().optional(),
  github: z.unknown().optional(),
});

export const WorkspaceGitHubRuntimePayloadSchema = z.object({
  featuresEnabled: z.boolean().optional(),
  /** Null when the branch has none. */
  pullRequest: WorkspacePullRequestSchema.nullish(),
  error: z.object({ message: z.string() }).nullish(),
  refreshedAt: z.string().nullish(),
});

export const WorkspaceDescriptorPayloadSchema = z
  .object({
    id: z.string(),
    projectId: z.string(),
    projectDisplayName: z.string(),
    projectCustomName: z.string().nullish(),
    projectCustomIconRevision: z.string().nullish(),
    projectRootPath: z.string(),
    workspaceDirectory: z.string().optional(),
    worktreeSlug: z.string().optional(),
    projectKind: ProjectKindSchema,
    workspaceKind: z.enum(["directory", "local_checkout", "checkout", "worktree"]),
    name: z.string(),
    /** Set by a user; absent or null when none was. */
    title: z.string().nullish(),
    pinnedAt: z.string().nullish(),
    labels: z.array(z.string()).optional(),
    archivingAt: z.string().nullable().default(null),
    status: WorkspaceStatusSchema,
    statusEnteredAt: z.string().nullable().default(null),
    activityAt: z.string().nullable(),
    diffStat: z.object({ additions: z.number(), deletions: z.number() }).nullish(),
    scripts: recordList(WorkspaceScriptPayloadSchema).default([]),
    /** Null or absent outside a repository, and until the daemon has read it. Empty while git can't read it. */
    gitRuntime: WorkspaceGitRuntimePayloadSchema.nullish(),
    githubRuntime: WorkspaceGitHubRuntimePayloadSchema.nullish(),
    forge: z.string().optional(),
    project: ProjectPlacementPayloadSchema.optional(),
    syncSeq: z.int().positive().optional(),
  })
  .transform((workspace) => ({
    ...workspace,
    workspaceDirectory: workspace.workspaceDirectory ?? workspace.projectRootPath,
  }));
export type WorkspaceDescriptorPayload = z.infer<typeof WorkspaceDescriptorPayloadSchema>;

export const WorkspaceSetupSnapshotSchema = z.object({
  status: z.enum(["running", "completed", "failed", "blocked"]),
  detail: WorktreeSetupDetailSchema,
  error: z.string().nullable(),
  /** Why it is blocked: the code comes from someone else's repository, so a person must start the setup. */
  blockedSource: z
    .object({
      kind: z.literal("change_request"),
      forge: z.string(),
      number: z.int().positive(),
      headRepository: z.string(),
    })
    .optional(),
});
export type WorkspaceSetupSnapshot = z.infer<typeof WorkspaceSetupSnapshotSchema>;

export const WorkspaceLabelColorSchema = z.enum(WORKSPACE_LABEL_COLORS);

/** A label is known by its name. */
export const WorkspaceLabelDefinitionSchema = z.object({ name: z.string(), color: WorkspaceLabelColorSchema });
export type WorkspaceLabelDefinition = z.infer<typeof WorkspaceLabelDefinitionSchema>;

/** Whether an archived or missing workspace can be brought back. */
export const WorkspaceRecoveryStateSchema = z.discriminatedUnion("kind", [
  z.object({
    kind: z.literal("recoverable"),
    workspaceId: z.string(),
    workspaceName: z.string(),
    /** "restore" and "unarchive" are known; newer daemons may name more. */
    action: z.string(),
    branch: z.string().nullable(),
  }),
  z.object({
    kind: z.literal("unavailable"),
    workspaceId: z.string(),
    reason: z.string(),
    message: z.string(),
  }),
]);
export type WorkspaceRecoveryState = z.infer<typeof WorkspaceRecoveryStateSchema>;

/** A worktree that the daemon made and owns. */
export const RuvakWorktreeEntrySchema = z.object({
  worktreePath: z.string(),
  createdAt: z.string(),
  branchName: z.string().nullish(),
  head: z.string().nullish(),
});
