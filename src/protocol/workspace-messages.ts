/*
 * Declares the zod schemas of the messages about workspaces that pass between a client and the
 * daemon. A client's request is parsed by one schema and its answer by a partner, while update and
 * progress messages tell of changes under types of their own. Field schemas and plain field
 * objects are shared between messages, so changing one changes every message that uses it.
 * Payloads with a schema of their own are wrapped by `envelope` and name `requestId` themselves.
 * The two tuples at the end gather the schemas by direction. All of it is built at import, so a
 * shared constant must stand above its first use.
 */
import { z } from "zod";
import { AgentAttachmentListSchema } from "./agent-attachments.ts";
import { AgentSnapshotPayloadSchema } from "./agent-records.ts";
import { CheckoutErrorSchema } from "./checkout-records.ts";
import {
  ChangeRequestCheckoutSourceSchema,
  CreationSnapshotSchema,
  CreationUpdatePayloadSchema,
  FirstAgentContextSchema,
  IdempotencyKeySchema,
  WorkspaceInitialAgentSchema,
} from "./creation-records.ts";
import {
  DirectorySyncCursorSchema,
  DirectorySyncResultSchema,
  PageInfoSchema,
  PageRequestSchema,
  directoryChangeFields,
  sortSchema,
} from "./directory-pages.ts";
import { envelope, push, request, response } from "./message.ts";
import { WorkspaceProjectDescriptorPayloadSchema } from "./project-records.ts";
import { recordList } from "./record-list.ts";
import {
  RuvakWorktreeEntrySchema,
  WorkspaceDescriptorPayloadSchema,
  WorkspaceLabelColorSchema,
  WorkspaceLabelDefinitionSchema,
  WorkspaceRecoveryStateSchema,
  WorkspaceScriptPayloadSchema,
  WorkspaceSetupSnapshotSchema,
} from "./workspace-records.ts";

/**
 * Any string passes, so ids of another form, such as "w", can still be named; only the create
 * request checks the form.
 */
const workspaceId = z.string();
/**
 * Required as it stands. Calling `.optional()` on it further down makes a new schema and leaves
 * this one as it is.
 */
const scriptName = z.string();
/**
 * Must be sent even when nothing went wrong, as null; a message that leaves it out fails to parse.
 */
const error = z.string().nullable();
/**
 * May be left out, but null fails, since `optional` admits only undefined.
 */
const subscriptionId = z.string().optional();
/** Present to be told of changes; the id inside is chosen by the client for older daemons only. */
const subscribe = z.object({ subscriptionId }).optional();

// The list

export const FetchWorkspacesRequestMessageSchema = request("fetch_workspaces_request", {
  filter: z
    .object({ query: z.string().optional(), projectId: z.string().optional(), idPrefix: z.string().optional() })
    .optional(),
  sort: sortSchema(["status_priority", "activity_at", "name", "project_id"]).optional(),
  page: PageRequestSchema.optional(),
  subscribe,
  sync: DirectorySyncCursorSchema.optional(),
});
/**
 * Here `subscriptionId` may also be null, unlike the shared field. A message without
 * `emptyProjects` parses to an empty array, so readers need no check, whereas `entries` has no
 * default and must be sent.
 */
export const FetchWorkspacesResponseMessageSchema = response("fetch_workspaces_response", {
  subscriptionId: z.string().nullish(),
  entries: recordList(WorkspaceDescriptorPayloadSchema),
  emptyProjects: recordList(WorkspaceProjectDescriptorPayloadSchema).default([]),
  pageInfo: PageInfoSchema,
  sync: DirectorySyncResultSchema.optional(),
});

/**
 * `kind` picks the branch before the other fields are checked, so an unknown kind fails. An upsert
 * brings the whole descriptor, not a difference, and a remove brings just the id. Nothing in the
 * schema keeps `emptyProject` and `removedProjectId` from coming together.
 */
export const WorkspaceUpdateMessageSchema = envelope(
  "workspace_update",
  z.discriminatedUnion("kind", [
    z.object({
      kind: z.literal("upsert"),
      workspace: WorkspaceDescriptorPayloadSchema,
      subscriptionId,
      ...directoryChangeFields,
    }),
    z.object({
      kind: z.literal("remove"),
      id: z.string(),
      /** The workspace's project, when that is left without any. */
      emptyProject: WorkspaceProjectDescriptorPayloadSchema.optional(),
      /** The workspace's project, when that was removed along with it. */
      removedProjectId: z.string().optional(),
      subscriptionId,
      ...directoryChangeFields,
    }),
  ]),
);

// One workspace's attributes

export const WorkspaceTitleSetRequestSchema = request("workspace.title.set.request", {
  workspaceId,
  title: z.string().nullable(),
});
/**
 * `title` is null when the workspace has no title of its own, and must be present either way.
 * `accepted` and `error` are checked separately, so the schema does not tie one to the other.
 */
export const WorkspaceTitleSetResponsePayloadSchema = z.object({
  requestId: z.string(),
  workspaceId,
  accepted: z.boolean(),
  title: z.string().nullable(),
  error,
});
export const WorkspaceTitleSetResponseSchema = envelope(
  "workspace.title.set.response",
  WorkspaceTitleSetResponsePayloadSchema,
);

export const WorkspacePinSetRequestSchema = request("workspace.pin.set.request", { workspaceId, pinned: z.boolean() });
/**
 * The request says yes or no, but the answer gives a time, with null for not pinned. The time is a
 * plain string whose format is not checked.
 */
export const WorkspacePinSetResponsePayloadSchema = z.object({
  requestId: z.string(),
  workspaceId,
  accepted: z.boolean(),
  pinnedAt: z.string().nullable(),
  error,
});
export const WorkspacePinSetResponseSchema = envelope(
  "workspace.pin.set.response",
  WorkspacePinSetResponsePayloadSchema,
);

/**
 * "w" and ["w"] both parse and keep the form they came in, so a reader has to handle both. The
 * array has no minimum length, so an empty one passes too.
 */
const oneOrMoreWorkspaces = z.union([workspaceId, z.array(workspaceId)]);
export const WorkspaceClearAttentionRequestSchema = request("workspace.clear_attention.request", {
  workspaceId: oneOrMoreWorkspaces,
});
/**
 * Each item of `results` has its own `success` and `error`, so one workspace can fail while
 * another succeeds. The fields outside it speak for the request as a whole, and the schema does
 * not check that they agree with the items.
 */
export const WorkspaceClearAttentionResponseSchema = response("workspace.clear_attention.response", {
  workspaceId: oneOrMoreWorkspaces,
  clearedAgentIds: z.array(z.string()),
  results: z.array(z.object({ workspaceId, clearedAgentIds: z.array(z.string()), success: z.boolean(), error })),
  success: z.boolean(),
  error,
});

export const WorkspaceMarkUnreadRequestSchema = request("workspace.mark_unread.request", { workspaceId });
/**
 * Names one agent at most, where clearing attention lists several. Null is valid whatever
 * `success` says.
 */
export const WorkspaceMarkUnreadResponseSchema = response("workspace.mark_unread.response", {
  workspaceId,
  markedAgentId: z.string().nullable(),
  success: z.boolean(),
  error,
});

export const ArchiveWorkspaceRequestMessageSchema = request("archive_workspace_request", { workspaceId });
/**
 * There is no flag for success here: a reader has only `archivedAt` and `error` to go by.
 */
export const ArchiveWorkspaceResponseMessageSchema = response("archive_workspace_response", {
  workspaceId,
  archivedAt: z.string().nullable(),
  error,
});

// Labels

const labelSeq = z.int().positive();
/**
 * Zero passes, for a label that no workspace has; -1 and 1.5 fail. Sequence numbers differ in that
 * they start at 1.
 */
const affectedWorkspaceCount = z.int().nonnegative();

/** Up to where the client knows the label list already. */
export const WorkspaceLabelSyncCursorSchema = z.object({
  generation: z.string(),
  afterSeq: z.int().nonnegative(),
});
export type WorkspaceLabelSyncCursor = z.infer<typeof WorkspaceLabelSyncCursorSchema>;

/**
 * `generation` and `headSeq` have the same types as the two fields of the cursor, which lets a
 * client keep them for its next request. As label changes count from 1, a cursor with `afterSeq` 0
 * stands before the first of them. In "changes" mode a label that is not in the list may just be
 * unchanged, so deleted ones have to be named in `removals`.
 */
export const WorkspaceLabelSyncSchema = z.object({
  /** Whether the labels are the whole list, or only what changed after the cursor. */
  mode: z.enum(["snapshot", "changes"]),
  generation: z.string(),
  headSeq: z.int().nonnegative(),
  removals: z.array(z.object({ name: z.string(), seq: labelSeq })),
});

/**
 * The two fields are independent: a client can subscribe without a cursor, or send a cursor
 * without subscribing.
 */
export const WorkspaceLabelListRequestSchema = request("workspace.label.list.request", {
  subscribe,
  sync: WorkspaceLabelSyncCursorSchema.optional(),
});
/**
 * `sync` is required here, though optional in the workspace list, so a client that sent no cursor
 * also learns the generation and head.
 */
export const WorkspaceLabelListResponseSchema = response("workspace.label.list.response", {
  subscriptionId,
  labels: recordList(WorkspaceLabelDefinitionSchema),
  sync: WorkspaceLabelSyncSchema,
});

/**
 * A plain object rather than a schema, so that it can be spread into both branches of the union
 * below. `generation` and `seq` are required, which places every label change in the sequence that
 * the cursor counts.
 */
const labelChange = { subscriptionId, generation: z.string(), seq: labelSeq };
/**
 * A rename comes as one upsert. Labels are known by name, so a client that ignores `previousName`
 * would keep the old label beside the new one: after "bug" becomes "defect" it would show both.
 */
export const WorkspaceLabelUpdateMessageSchema = envelope(
  "workspace.label.update",
  z.discriminatedUnion("kind", [
    z.object({
      kind: z.literal("upsert"),
      label: WorkspaceLabelDefinitionSchema,
      /** The label's name before it was renamed. */
      previousName: z.string().optional(),
      ...labelChange,
    }),
    z.object({ kind: z.literal("remove"), name: z.string(), ...labelChange }),
  ]),
);

/** Assigning a label that the host does not know yet makes it. */
export const WorkspaceLabelAssignmentSetRequestSchema = request("workspace.label.assignment.set.request", {
  workspaceId,
  label: WorkspaceLabelDefinitionSchema,
  assigned: z.boolean(),
});
/**
 * `workspaceLabels` holds names alone, in the form of the descriptor's `labels`; the colour comes
 * just for the label that was set.
 */
export const WorkspaceLabelAssignmentSetResponseSchema = response("workspace.label.assignment.set.response", {
  label: WorkspaceLabelDefinitionSchema,
  workspaceLabels: z.array(z.string()),
});

/**
 * `name` finds the label, and the other two say what changes. Both are optional, so a request with
 * neither still parses. Names are not trimmed or folded here; workspace-labels.ts has the
 * functions for that.
 */
export const WorkspaceLabelUpdateRequestSchema = request("workspace.label.update.request", {
  name: z.string(),
  newName: z.string().optional(),
  color: WorkspaceLabelColorSchema.optional(),
});
/**
 * Returns the label's definition, so the client can take over its name and colour without asking
 * for the list again.
 */
export const WorkspaceLabelUpdateResponseSchema = response("workspace.label.update.response", {
  label: WorkspaceLabelDefinitionSchema,
  affectedWorkspaceCount,
});

export const WorkspaceLabelDeleteRequestSchema = request("workspace.label.delete.request", { name: z.string() });
export const WorkspaceLabelDeleteResponseSchema = response("workspace.label.delete.response", {
  affectedWorkspaceCount,
});

/**
 * Has the same fields as the delete request, and its answer the same count as the delete answer.
 * Only the type tells the pairs apart, so mixing them up would not show as a parse error in the
 * fields.
 */
export const WorkspaceLabelDeleteInspectRequestSchema = request("workspace.label.delete.inspect.request", {
  name: z.string(),
});
export const WorkspaceLabelDeleteInspectResponseSchema = response("workspace.label.delete.inspect.response", {
  affectedWorkspaceCount,
});

// Recovery

export const WorkspaceRecoveryInspectRequestSchema = request("workspace.recovery.inspect.request", { workspaceId });
/**
 * Has no `error` beside the state, because the state's "unavailable" kind already carries a reason
 * and a message.
 */
export const WorkspaceRecoveryInspectResponseSchema = response("workspace.recovery.inspect.response", {
  state: WorkspaceRecoveryStateSchema,
});

export const WorkspaceRecoveryRestoreRequestSchema = request("workspace.recovery.restore.request", { workspaceId });
export const WorkspaceRecoveryRestoreResponseSchema = response("workspace.recovery.restore.response", {
  workspaceId,
  accepted: z.boolean(),
  error,
});

// Setup

export const WorkspaceSetupStatusRequestMessageSchema = request("workspace_setup_status_request", { workspaceId });
/**
 * `snapshot` may be null but not left out, so a client can tell a workspace without a setup
 * snapshot from a malformed answer.
 */
export const WorkspaceSetupStatusResponseMessageSchema = response("workspace_setup_status_response", {
  workspaceId,
  snapshot: WorkspaceSetupSnapshotSchema.nullable(),
});

/** Starts a blocked setup, once the user has agreed to run it. */
export const WorkspaceSetupRunRequestMessageSchema = request("workspace.setup.run.request", { workspaceId });
export const WorkspaceSetupRunResponseMessageSchema = response("workspace.setup.run.response", {
  workspaceId,
  started: z.boolean(),
  error,
});

/**
 * Spreads the snapshot's fields beside `workspaceId`, while the status answer nests them under
 * `snapshot`. A field added to the snapshot schema reaches both. This needs that schema to stay a
 * plain object: a transform on it would leave no `.shape` to spread.
 */
export const WorkspaceSetupProgressMessageSchema = push("workspace_setup_progress", {
  subscriptionId,
  workspaceId,
  ...WorkspaceSetupSnapshotSchema.shape,
});

// Scripts and services

/** For daemons that do not know the three requests below. */
export const StartWorkspaceScriptRequestMessageSchema = request("start_workspace_script_request", {
  workspaceId,
  scriptName,
});
/**
 * Gives the script's name and terminal but not its state, unlike the script answers below.
 */
export const StartWorkspaceScriptResponseMessageSchema = response("start_workspace_script_response", {
  workspaceId,
  scriptName,
  terminalId: z.string().nullable(),
  error,
});

/**
 * Shared by the list, start and stop answers, which is why `script`, `scripts` and `scriptName`
 * may all be missing. A list answer without `scripts` therefore parses, and readers must check for
 * the field they need.
 */
export const WorkspaceScriptResponsePayloadSchema = z.object({
  requestId: z.string(),
  workspaceId,
  scriptName: scriptName.optional(),
  /** The one that the request named, in its new state. */
  script: WorkspaceScriptPayloadSchema.nullish(),
  scripts: z.array(WorkspaceScriptPayloadSchema).optional(),
  error,
});

export const WorkspaceScriptListRequestSchema = request("workspace.script.list.request", { workspaceId });
export const WorkspaceScriptListResponseSchema = envelope(
  "workspace.script.list.response",
  WorkspaceScriptResponsePayloadSchema,
);

export const WorkspaceScriptStartRequestSchema = request("workspace.script.start.request", { workspaceId, scriptName });
export const WorkspaceScriptStartResponseSchema = envelope(
  "workspace.script.start.response",
  WorkspaceScriptResponsePayloadSchema,
);

export const WorkspaceScriptStopRequestSchema = request("workspace.script.stop.request", { workspaceId, scriptName });
export const WorkspaceScriptStopResponseSchema = envelope(
  "workspace.script.stop.response",
  WorkspaceScriptResponsePayloadSchema,
);

/** Carries all scripts of the workspace. */
export const ScriptStatusUpdateMessageSchema = push("script_status_update", {
  subscriptionId,
  workspaceId,
  scripts: z.array(WorkspaceScriptPayloadSchema),
});

// Creation

const branchSource = {
  projectId: z.string().optional(),
  /** Make a new branch from `refName`, or check out `refName` itself. */
  action: z.enum(["branch-off", "checkout"]).optional(),
  refName: z.string().min(1).optional(),
  checkoutSource: ChangeRequestCheckoutSourceSchema.optional(),
  githubPrNumber: z.int().positive().optional(),
  worktreeSlug: z.string().optional(),
};
/**
 * Spread into both answers that can create a workspace. `setupTerminalId` must be sent, as null
 * when there is no terminal; the reason is optional, so null may come without one.
 */
const setupOutcome = {
  /** The terminal that runs the setup commands. */
  setupTerminalId: z.string().nullable(),
  setupSkippedReason: z.string().optional(),
};

/**
 * A client may choose the id itself: `wks_` and sixteen lower-case hex digits, twenty characters
 * in all. `subscribe` is a plain boolean here, not the object that the list requests take, and
 * `title` may be left out but not null. For a worktree, `cwd` and `projectId` are both optional
 * and the schema does not insist on either, so the handler has to cope with neither being there.
 * An empty `branchName` or `refName` fails.
 */
export const WorkspaceCreateRequestSchema = request("workspace.create.request", {
  workspaceId: z
    .string()
    .regex(/^wks_[0-9a-f]{16}$/)
    .optional(),
  agent: WorkspaceInitialAgentSchema.optional(),
  subscribe: z.boolean().optional(),
  idempotencyKey: IdempotencyKeySchema.optional(),
  title: z.string().optional(),
  firstAgentContext: FirstAgentContextSchema.optional(),
  source: z.discriminatedUnion("kind", [
    z.object({ kind: z.literal("directory"), path: z.string(), projectId: z.string().optional() }),
    z.object({
      kind: z.literal("worktree"),
      cwd: z.string().optional(),
      baseBranch: z.string().optional(),
      branchName: z.string().min(1).optional(),
      ...branchSource,
    }),
  ]),
});
/**
 * `workspace` is null when there is none to return, and must then still be sent. `errorCode` is a
 * free string, so a code that the client does not know parses and needs a fallback.
 */
export const WorkspaceCreateResponseSchema = response("workspace.create.response", {
  workspace: WorkspaceDescriptorPayloadSchema.nullable(),
  agent: AgentSnapshotPayloadSchema.optional(),
  creation: CreationSnapshotSchema.optional(),
  ...setupOutcome,
  error,
  errorCode: z.string().optional(),
});
export const WorkspaceCreateUpdateSchema = envelope("workspace.create.update", CreationUpdatePayloadSchema);

// Worktrees that the daemon owns

export const RuvakWorktreeListRequestSchema = request("ruvak_worktree_list_request", {
  cwd: z.string().optional(),
  repoRoot: z.string().optional(),
});
/**
 * `worktrees` is required even beside an error. The error is a checkout error schema rather than
 * the plain string used by most answers here.
 */
export const RuvakWorktreeListResponseSchema = response("ruvak_worktree_list_response", {
  worktrees: z.array(RuvakWorktreeEntrySchema),
  error: CheckoutErrorSchema.nullable(),
});

/**
 * Every way of naming the worktree is optional, so a request that names nothing parses as well.
 * The defaults fill in only what is absent: without `scope` and `deleteWorktreeFromDisk` the
 * result is "workspace" and false, while null for either fails. Changing a default changes what
 * shorter requests do to files.
 */
export const RuvakWorktreeArchiveRequestSchema = request("ruvak_worktree_archive_request", {
  worktreePath: z.string().optional(),
  repoRoot: z.string().optional(),
  branchName: z.string().optional(),
  workspaceId: workspaceId.optional(),
  scope: z.enum(["workspace", "worktree"]).default("workspace"),
  deleteWorktreeFromDisk: z.boolean().default(false),
});
/**
 * A missing `removedAgents` says nothing about agents, which is not the same as an empty array.
 */
export const RuvakWorktreeArchiveResponseSchema = response("ruvak_worktree_archive_response", {
  success: z.boolean(),
  removedAgents: z.array(z.string()).optional(),
  error: CheckoutErrorSchema.nullable(),
});

/**
 * `cwd` is required here, though optional for the worktree source of the create request. The
 * shared branch fields are the same in both, but this one has no `baseBranch` or `branchName`.
 */
export const CreateRuvakWorktreeRequestSchema = request("create_ruvak_worktree_request", {
  cwd: z.string(),
  nameContext: z.string().optional(),
  attachments: AgentAttachmentListSchema.optional(),
  firstAgentContext: FirstAgentContextSchema.optional(),
  ...branchSource,
});
/**
 * Like the create answer, but without `agent` and `creation`.
 */
export const CreateRuvakWorktreeResponseSchema = response("create_ruvak_worktree_response", {
  workspace: WorkspaceDescriptorPayloadSchema.nullable(),
  error,
  errorCode: z.string().optional(),
  ...setupOutcome,
});

/**
 * Holds every request schema declared above; a new one must be added by hand. `as const` keeps it
 * a tuple, so each schema's own type survives instead of blurring into one array element type.
 */
export const workspaceInboundMessages = [
  FetchWorkspacesRequestMessageSchema,
  WorkspaceTitleSetRequestSchema,
  WorkspacePinSetRequestSchema,
  WorkspaceClearAttentionRequestSchema,
  WorkspaceMarkUnreadRequestSchema,
  ArchiveWorkspaceRequestMessageSchema,
  WorkspaceLabelListRequestSchema,
  WorkspaceLabelAssignmentSetRequestSchema,
  WorkspaceLabelUpdateRequestSchema,
  WorkspaceLabelDeleteRequestSchema,
  WorkspaceLabelDeleteInspectRequestSchema,
  WorkspaceRecoveryInspectRequestSchema,
  WorkspaceRecoveryRestoreRequestSchema,
  WorkspaceSetupStatusRequestMessageSchema,
  WorkspaceSetupRunRequestMessageSchema,
  StartWorkspaceScriptRequestMessageSchema,
  WorkspaceScriptListRequestSchema,
  WorkspaceScriptStartRequestSchema,
  WorkspaceScriptStopRequestSchema,
  WorkspaceCreateRequestSchema,
  RuvakWorktreeListRequestSchema,
  RuvakWorktreeArchiveRequestSchema,
  CreateRuvakWorktreeRequestSchema,
] as const;

/**
 * Holds the answers to those requests and also the five messages that are not answers: workspace,
 * label, setup, script and creation updates.
 */
export const workspaceOutboundMessages = [
  FetchWorkspacesResponseMessageSchema,
  WorkspaceUpdateMessageSchema,
  WorkspaceTitleSetResponseSchema,
  WorkspacePinSetResponseSchema,
  WorkspaceClearAttentionResponseSchema,
  WorkspaceMarkUnreadResponseSchema,
  ArchiveWorkspaceResponseMessageSchema,
  WorkspaceLabelListResponseSchema,
  WorkspaceLabelUpdateMessageSchema,
  WorkspaceLabelAssignmentSetResponseSchema,
  WorkspaceLabelUpdateResponseSchema,
  WorkspaceLabelDeleteResponseSchema,
  WorkspaceLabelDeleteInspectResponseSchema,
  WorkspaceRecoveryInspectResponseSchema,
  WorkspaceRecoveryRestoreResponseSchema,
  WorkspaceSetupStatusResponseMessageSchema,
  WorkspaceSetupRunResponseMessageSchema,
  WorkspaceSetupProgressMessageSchema,
  StartWorkspaceScriptResponseMessageSchema,
  WorkspaceScriptListResponseSchema,
  WorkspaceScriptStartResponseSchema,
  WorkspaceScriptStopResponseSchema,
  ScriptStatusUpdateMessageSchema,
  WorkspaceCreateResponseSchema,
  WorkspaceCreateUpdateSchema,
  RuvakWorktreeListResponseSchema,
  RuvakWorktreeArchiveResponseSchema,
  CreateRuvakWorktreeResponseSchema,
] as const;
