/*
 * Describes the messages about agents that clients and the daemon exchange, from creating and
 * listing agents to settings, turns, permissions and closing. Field sets that several messages
 * share are plain objects spread into each schema, and the helpers from message.ts put the common
 * frame around them. Two tuples at the end sort the schemas by direction. A few requests have no
 * response schema here because a status message answers them.
 */
import { z } from "zod";
import { AgentAttachmentListSchema, AgentImageSchema } from "./agent-attachments.ts";
import { AgentPermissionRequestPayloadSchema, AgentPermissionResponseSchema } from "./agent-permissions.ts";
import {
  ActiveTurnBehaviorSchema,
  AgentPersistenceHandleSchema,
  AgentSnapshotPayloadSchema,
  AgentStatusSchema,
  ProviderNoticeSchema,
  RecentProviderSessionDescriptorPayloadSchema,
} from "./agent-records.ts";
import { AgentSessionConfigSchema, CreateAgentWorktreeTargetSchema } from "./agent-session-config.ts";
import {
  agentCreationFields,
  ChangeRequestCheckoutSourceSchema,
  chosenAgentFields,
  CreationKindSchema,
  CreationSnapshotSchema,
  CreationUpdatePayloadSchema,
  IdempotencyKeySchema,
} from "./creation-records.ts";
import {
  AgentSearchMatchSchema,
  directoryChangeFields,
  DirectorySyncCursorSchema,
  DirectorySyncResultSchema,
  PageInfoSchema,
  PageRequestSchema,
  sortSchema,
} from "./directory-pages.ts";
import { JsonObjectSchema, JsonValueSchema } from "./json-value.ts";
import { envelope, push, request, response } from "./message.ts";
import { AgentProviderSchema } from "./provider-records.ts";
import { recordList } from "./record-list.ts";
import { agentAttentionFields } from "./stream-events.ts";
import { ProjectPlacementPayloadSchema } from "./project-records.ts";

/**
 * Shared field schemas. `error` may be null but not absent, so a sender has to state that nothing
 * went wrong. `subscriptionId` is the reverse: it may be absent but not null.
 */
const agentId = z.string();
const error = z.string().nullable();
const subscriptionId = z.string().optional();
const labels = z.record(z.string(), z.string());

// Creation

const CreateAgentGitOptionsSchema = z.object({
  baseBranch: z.string().optional(),
  createNewBranch: z.boolean().optional(),
  newBranchName: z.string().optional(),
  createWorktree: z.boolean().optional(),
  worktreeSlug: z.string().optional(),
  refName: z.string().min(1).optional(),
  action: z.enum(["branch-off", "checkout"]).optional(),
  checkoutSource: ChangeRequestCheckoutSourceSchema.optional(),
  githubPrNumber: z.int().min(1).optional(),
});

/**
 * Common to both creation requests. The ways to ask for a worktree are all optional and not
 * checked against each other here. In "create_agent_request" `attachments` follows the spread, so
 * its tolerant list wins over a field of that name from the shared ones.
 */
const createAgentFields = {
  ...agentCreationFields,
  idempotencyKey: IdempotencyKeySchema.optional(),
  workspaceId: z.string().optional(),
  worktreeName: z.string().optional(),
  git: CreateAgentGitOptionsSchema.optional(),
  worktree: CreateAgentWorktreeTargetSchema.optional(),
};
/** Answered by the status "agent_created" or "agent_create_failed". */
export const CreateAgentRequestMessageSchema = request("create_agent_request", {
  ...createAgentFields,
  attachments: AgentAttachmentListSchema.optional(),
});
/**
 * Also lets the client choose the new agent's id, which must have the form of a UUID: "a1" is
 * refused.
 */
export const AgentCreateRequestSchema = request("agent.create.request", {
  ...createAgentFields,
  ...chosenAgentFields,
  subscribe: z.boolean().optional(),
});
/**
 * `agent` and `error` must both be present, with null for the one that does not apply.
 */
export const AgentCreateResponseSchema = response("agent.create.response", {
  agent: AgentSnapshotPayloadSchema.nullable(),
  error,
  creation: CreationSnapshotSchema.optional(),
});
/**
 * `envelope` takes a finished payload schema, where `request`, `response` and `push` take a map of
 * fields.
 */
export const AgentCreationUpdateSchema = envelope("agent.create.update", CreationUpdatePayloadSchema);

/**
 * Finds a creation again by its kind and key. The key, optional when creating, is required here
 * and has 1 to 512 characters, so a creation sent without a key cannot be asked for this way.
 */
export const CreationSubscribeRequestSchema = request("creation.subscribe.request", {
  kind: CreationKindSchema,
  idempotencyKey: IdempotencyKeySchema,
  subscribe: z.boolean().optional(),
});
/**
 * `error` is separate from `snapshot`, so a lookup that failed can be told from one that found
 * nothing.
 */
export const CreationSubscribeResponseSchema = response("creation.subscribe.response", {
  subscriptionId,
  /** Null: the daemon knows no such creation. */
  snapshot: CreationSnapshotSchema.nullable(),
  error,
});

// Lists and history

export const FetchAgentsFilterSchema = z.object({
  labels: labels.optional(),
  projectKeys: z.array(z.string()).optional(),
  statuses: z.array(AgentStatusSchema).optional(),
  includeArchived: z.boolean().optional(),
  requiresAttention: z.boolean().optional(),
  thinkingOptionId: z.string().nullish(),
});
/**
 * Every field may be left out, so {} is a valid filter. `thinkingOptionId` may also be null, and
 * parsing keeps that apart from absent.
 */
export type FetchAgentsFilter = z.infer<typeof FetchAgentsFilterSchema>;

/**
 * Shared by the list and the history, so a new filter or sort key reaches both requests. A page
 * holds at most 200 entries: a limit of 201 fails the whole request.
 */
const agentPageFields = {
  filter: FetchAgentsFilterSchema.optional(),
  sort: sortSchema(["status_priority", "created_at", "updated_at", "title"]).optional(),
  page: PageRequestSchema.optional(),
};

/**
 * `project` is required here, whereas an "agent_update" or a single fetch may come without one.
 * `syncSeq` starts at 1, so 0 is not a valid value.
 */
export const FetchAgentsEntrySchema = z.object({
  agent: AgentSnapshotPayloadSchema,
  project: ProjectPlacementPayloadSchema,
  searchScore: z.number().optional(),
  searchMatches: z.array(AgentSearchMatchSchema).optional(),
  syncSeq: z.int().min(1).optional(),
});
export type FetchAgentsEntry = z.infer<typeof FetchAgentsEntrySchema>;

/**
 * `subscribe` is an object, not a flag: {} is enough to ask for updates, and true is refused.
 * `scope` has a single value, so leaving it out is the only alternative.
 */
export const FetchAgentsRequestMessageSchema = request("fetch_agents_request", {
  scope: z.literal("active").optional(),
  ...agentPageFields,
  /** Keeps the list live by "agent_update" pushes. */
  subscribe: z.object({ subscriptionId }).optional(),
  sync: DirectorySyncCursorSchema.optional(),
});
/**
 * `subscriptionId` is spelled out because the shared schema of that name does not accept null,
 * which is allowed here.
 */
export const FetchAgentsResponseMessageSchema = response("fetch_agents_response", {
  subscriptionId: z.string().nullish(),
  entries: recordList(FetchAgentsEntrySchema),
  pageInfo: PageInfoSchema,
  sync: DirectorySyncResultSchema.optional(),
});
/**
 * `kind` decides the shape. An upsert carries the whole snapshot and has the id in `agent.id`; a
 * removal has nothing left to show and carries just `agentId`. Code must check `kind` before it
 * reads the id. The directory change fields are in both, so removals take part in the syncing as
 * well.
 */
export const AgentUpdateMessageSchema = envelope(
  "agent_update",
  z.discriminatedUnion("kind", [
    z.object({
      subscriptionId,
      kind: z.literal("upsert"),
      agent: AgentSnapshotPayloadSchema,
      project: ProjectPlacementPayloadSchema.nullish(),
      ...directoryChangeFields,
    }),
    z.object({ subscriptionId, kind: z.literal("remove"), agentId, ...directoryChangeFields }),
  ]),
);

/**
 * Takes the same filter, sort and page as the list, plus a search text, but has no `subscribe` or
 * `sync`.
 */
export const FetchAgentHistoryRequestMessageSchema = request("fetch_agent_history_request", {
  ...agentPageFields,
  search: z.string().optional(),
});
export const FetchAgentHistoryResponseMessageSchema = response("fetch_agent_history_response", {
  entries: recordList(FetchAgentsEntrySchema),
  pageInfo: PageInfoSchema,
  /** The search stopped before it had seen everything. */
  searchTruncated: z.boolean().optional(),
});

/**
 * `limit` stands directly in the request, from 1 to 200, and there is no cursor for a next page.
 * `since` is checked only for being a string.
 */
export const FetchRecentProviderSessionsRequestMessageSchema = request("fetch_recent_provider_sessions_request", {
  cwd: z.string().optional(),
  providers: z.array(z.string()).optional(),
  since: z.string().optional(),
  limit: z.int().min(1).max(200).optional(),
  query: z.string().optional(),
});
/**
 * `filteredAlreadyImportedCount` may be 0, which differs from absent: then the number was not
 * given.
 */
export const FetchRecentProviderSessionsResponseMessageSchema = response("fetch_recent_provider_sessions_response", {
  entries: recordList(RecentProviderSessionDescriptorPayloadSchema),
  filteredAlreadyImportedCount: z.int().min(0).optional(),
  /** The providers whose sessions could not be listed. The entries of all others are there. */
  providerErrors: z.array(z.object({ provider: z.string(), message: z.string() })).optional(),
});

export const FetchAgentRequestMessageSchema = request("fetch_agent_request", { agentId });
/**
 * Since neither `agent` nor `error` may be absent, a missing agent has to be reported by two
 * explicit nulls.
 */
export const FetchAgentResponseMessageSchema = response("fetch_agent_response", {
  /** Null, and no error: there is no such agent. */
  agent: AgentSnapshotPayloadSchema.nullable(),
  project: ProjectPlacementPayloadSchema.nullish(),
  error,
});

// The life of one agent

/** The answer to a change of one agent. */
const mutationResponse = <const Type extends string>(type: Type) =>
  response(type, { agentId, accepted: z.boolean(), error, notice: ProviderNoticeSchema.nullish() });

/**
 * Both changes are optional, so one can be made without repeating the other. Label values must be
 * strings: null is refused and cannot stand for removing a label.
 */
export const UpdateAgentRequestMessageSchema = request("update_agent_request", {
  agentId,
  /** The agent's new title. */
  name: z.string().optional(),
  labels: labels.optional(),
});
/**
 * `mutationResponse` keeps the literal type it is given, so this and its sibling responses stay
 * distinct members of a union. `notice` does not depend on `accepted`: a change may go through and
 * still bring a warning.
 */
export const UpdateAgentResponseMessageSchema = mutationResponse("update_agent_response");

export const DeleteAgentRequestMessageSchema = request("delete_agent_request", { agentId });
/**
 * Has no field for an error, so this message can only report that the agent is gone.
 */
export const AgentDeletedMessageSchema = response("agent_deleted", { agentId });

export const ArchiveAgentRequestMessageSchema = request("archive_agent_request", { agentId });
/**
 * Brings the time of archiving, so the client can enter it without fetching the agent again.
 */
export const AgentArchivedMessageSchema = response("agent_archived", { agentId, archivedAt: z.string() });

export const AgentDetachRequestMessageSchema = request("agent.detach.request", { agentId });
export const AgentDetachResponseMessageSchema = mutationResponse("agent.detach.response");

/** Answered by the status "agent_resumed". */
export const ResumeAgentRequestMessageSchema = request("resume_agent_request", {
  handle: AgentPersistenceHandleSchema.nullable(),
  overrides: AgentSessionConfigSchema.partial().optional(),
});
/** Names the conversation by `providerId` and `providerHandleId`, or by `provider` and `sessionId`. */
export const ImportAgentRequestMessageSchema = request("import_agent_request", {
  provider: AgentProviderSchema.optional(),
  providerId: z.string().optional(),
  sessionId: z.string().optional(),
  providerHandleId: z.string().optional(),
  cwd: z.string().optional(),
  workspaceId: z.string().optional(),
  labels: labels.optional(),
});
/** Answered by the status "agent_refreshed". */
export const RefreshAgentRequestMessageSchema = request("refresh_agent_request", { agentId });

/**
 * Written with `z.object` because `requestId` may be left out here.
 */
export const CancelAgentRequestMessageSchema = z.object({
  type: z.literal("cancel_agent_request"),
  agentId,
  requestId: z.string().optional(),
  /** For a stop that comes late: the agent goes on if it has been told something else since. */
  lastUserMessageAt: z.string().nullish(),
});
/**
 * Here `error` may be absent as well as null, unlike in most responses of this module, so test it
 * for both.
 */
export const CancelAgentResponseMessageSchema = response("cancel_agent_response", {
  agentId,
  agent: AgentSnapshotPayloadSchema.nullable(),
  error: z.string().nullish(),
});

// Settings of one agent

export const SetAgentModeRequestMessageSchema = request("set_agent_mode_request", { agentId, modeId: z.string() });
export const SetAgentModeResponseMessageSchema = mutationResponse("set_agent_mode_response");

/**
 * `modelId` accepts null but not absence: a request that merely forgets the model fails instead of
 * resetting it.
 */
export const SetAgentModelRequestMessageSchema = request("set_agent_model_request", {
  agentId,
  modelId: z.string().nullable(),
});
export const SetAgentModelResponseMessageSchema = mutationResponse("set_agent_model_response");

/**
 * As with the model, null has to be sent explicitly.
 */
export const SetAgentThinkingRequestMessageSchema = request("set_agent_thinking_request", {
  agentId,
  thinkingOptionId: z.string().nullable(),
});
export const SetAgentThinkingResponseMessageSchema = mutationResponse("set_agent_thinking_response");

/**
 * `value` is any JSON because its type depends on the feature: a boolean for a toggle, an option's
 * id or null for a select. Whether it fits the feature named by `featureId` is not checked here.
 */
export const SetAgentFeatureRequestMessageSchema = request("set_agent_feature_request", {
  agentId,
  featureId: z.string(),
  value: JsonValueSchema,
});
export const SetAgentFeatureResponseMessageSchema = mutationResponse("set_agent_feature_response");

/** Several settings at once. */
export const AgentConfigApplySchema = z.object({
  /** Null: the provider's default. */
  modelId: z.string().nullish(),
  modeId: z.string().optional(),
  thinkingOptionId: z.string().nullish(),
  /** By feature id. */
  featureValues: JsonObjectSchema.optional(),
});
/**
 * `modelId` and `thinkingOptionId` have three states: a string, null and absent. Compare with
 * undefined to learn whether a setting was sent; a test for truth would treat null like a setting
 * that was not mentioned. `modeId` cannot be null.
 */
export type AgentConfigApply = z.infer<typeof AgentConfigApplySchema>;
export const AgentConfigApplyRequestMessageSchema = request("agent.config.apply.request", {
  agentId,
  config: AgentConfigApplySchema,
});
/**
 * One `accepted` and one `error` cover the whole set; there is no result per setting.
 */
export const AgentConfigApplyResponseMessageSchema = mutationResponse("agent.config.apply.response");

// Turns, permissions and attention

const sendMessageFields = {
  agentId,
  text: z.string(),
  /** The client's own id of the message. */
  messageId: z.string().optional(),
  activeTurnBehavior: ActiveTurnBehaviorSchema.optional(),
  images: z.array(AgentImageSchema).optional(),
  attachments: AgentAttachmentListSchema.optional(),
};
/**
 * `text` is required but may be "", so a message can consist of images or attachments alone. The
 * attachments use the tolerant list, which drops a bad entry and lets the message through.
 */
export const SendAgentMessageRequestSchema = request("send_agent_message_request", sendMessageFields);
/** No message of a session. */
export const SendAgentMessageSchema = z.object({ type: z.literal("send_agent_message"), ...sendMessageFields });
/**
 * Not a `mutationResponse`, as it has no `notice`.
 */
export const SendAgentMessageResponseMessageSchema = response("send_agent_message_response", {
  agentId,
  accepted: z.boolean(),
  error,
});

/**
 * The values correspond to the capability flags `supportsRewindConversation`,
 * `supportsRewindFiles` and `supportsRewindBoth`. The schema accepts each of them for any agent,
 * so support has to be checked elsewhere.
 */
export const AgentRewindModeSchema = z.enum(["conversation", "files", "both"]);
export type AgentRewindMode = z.infer<typeof AgentRewindModeSchema>;
export const AgentRewindRequestMessageSchema = request("agent.rewind.request", {
  agentId,
  /** The user's message to go back to. */
  messageId: z.string(),
  mode: AgentRewindModeSchema,
});
export const AgentRewindResponseMessageSchema = response("agent.rewind.response", { agentId, ok: z.boolean(), error });

/**
 * Whole milliseconds from 1 up: 0 is refused and cannot be used to ask without waiting.
 */
export const WaitForFinishRequestSchema = request("wait_for_finish_request", {
  agentId,
  timeoutMs: z.int().min(1).optional(),
});
/**
 * `status` is the outcome of the wait, not the agent's lifecycle status: "permission" and
 * "timeout" do not exist there. `final` and `lastMessage` may be null but must be present.
 */
export const WaitForFinishResponseMessageSchema = response("wait_for_finish_response", {
  status: z.enum(["idle", "error", "permission", "timeout"]),
  final: AgentSnapshotPayloadSchema.nullable(),
  error,
  lastMessage: z.string().nullable(),
});

/** Comes from the daemon, in spite of its name; the client answers with "agent_permission_response". */
export const AgentPermissionRequestMessageSchema = push("agent_permission_request", {
  subscriptionId,
  agentId,
  request: AgentPermissionRequestPayloadSchema,
});
/** Its `requestId` is the `id` of the permission request. */
export const AgentPermissionResponseMessageSchema = request("agent_permission_response", {
  agentId,
  response: AgentPermissionResponseSchema,
});
/**
 * Repeats the whole answer as `resolution`, so a client that did not give it can still see whether
 * it was allow or deny.
 */
export const AgentPermissionResolvedMessageSchema = response("agent_permission_resolved", {
  subscriptionId,
  agentId,
  resolution: AgentPermissionResponseSchema,
});

export const AgentAttentionRequiredMessageSchema = push("agent_attention_required", {
  subscriptionId,
  agentId,
  ...agentAttentionFields,
});

/**
 * Both "a" and ["a", "b"] are valid, and so is an empty list. Parsing does not unify the forms, so
 * readers have to handle a string and an array.
 */
const oneOrMoreAgentIds = z.union([z.string(), z.array(z.string())]);
export const ClearAgentAttentionMessageSchema = z.object({
  type: z.literal("clear_agent_attention"),
  agentId: oneOrMoreAgentIds,
  requestId: z.string().optional(),
});
/**
 * `agentId` may again have either form, but `agents` is a list even for one agent.
 */
export const ClearAgentAttentionResponseMessageSchema = response("clear_agent_attention_response", {
  agentId: oneOrMoreAgentIds,
  agents: z.array(AgentSnapshotPayloadSchema),
});

/**
 * `status` is an open string, yet the snapshot in `info` still holds its own status to the known
 * list, so a message with an unknown one there fails.
 */
export const AgentStatusMessageSchema = push("agent_status", {
  agentId,
  status: z.string(),
  info: AgentSnapshotPayloadSchema,
});

/** No message of a session. */
export const AgentListMessageSchema = push("agent_list", { agents: z.array(AgentSnapshotPayloadSchema) });

/**
 * The defaults let a client name only agents or only terminals, and the code behind can loop over
 * both lists without a check. They apply to absent lists; null is refused.
 */
export const CloseItemsRequestMessageSchema = request("close_items_request", {
  agentIds: z.array(z.string()).default([]),
  terminalIds: z.array(z.string()).default([]),
});
/**
 * The two kinds report differently: an agent with its time of archiving, a terminal with a flag
 * that can also say that closing failed.
 */
export const CloseItemsResponseSchema = response("close_items_response", {
  agents: z.array(z.object({ agentId, archivedAt: z.string() })),
  terminals: z.array(z.object({ terminalId: z.string(), success: z.boolean() })),
});

/**
 * What a client may send. A new request schema has to be added here as well as defined above. `as
 * const` makes this a tuple, so the exact type of each schema is kept and a union built from it
 * can tell the messages apart. "agent_permission_response" belongs here, since it travels from
 * client to daemon.
 */
export const agentInboundMessages = [
  CreateAgentRequestMessageSchema,
  AgentCreateRequestSchema,
  CreationSubscribeRequestSchema,
  FetchAgentsRequestMessageSchema,
  FetchAgentHistoryRequestMessageSchema,
  FetchRecentProviderSessionsRequestMessageSchema,
  FetchAgentRequestMessageSchema,
  UpdateAgentRequestMessageSchema,
  DeleteAgentRequestMessageSchema,
  ArchiveAgentRequestMessageSchema,
  AgentDetachRequestMessageSchema,
  ResumeAgentRequestMessageSchema,
  ImportAgentRequestMessageSchema,
  RefreshAgentRequestMessageSchema,
  CancelAgentRequestMessageSchema,
  SetAgentModeRequestMessageSchema,
  SetAgentModelRequestMessageSchema,
  SetAgentThinkingRequestMessageSchema,
  SetAgentFeatureRequestMessageSchema,
  AgentConfigApplyRequestMessageSchema,
  SendAgentMessageRequestSchema,
  AgentRewindRequestMessageSchema,
  WaitForFinishRequestSchema,
  AgentPermissionResponseMessageSchema,
  ClearAgentAttentionMessageSchema,
  CloseItemsRequestMessageSchema,
] as const;

/**
 * The other direction, with "agent_permission_request" in it. `SendAgentMessageSchema` and
 * `AgentListMessageSchema` are in neither tuple.
 */
export const agentOutboundMessages = [
  AgentCreateResponseSchema,
  AgentCreationUpdateSchema,
  CreationSubscribeResponseSchema,
  FetchAgentsResponseMessageSchema,
  AgentUpdateMessageSchema,
  FetchAgentHistoryResponseMessageSchema,
  FetchRecentProviderSessionsResponseMessageSchema,
  FetchAgentResponseMessageSchema,
  UpdateAgentResponseMessageSchema,
  AgentDeletedMessageSchema,
  AgentArchivedMessageSchema,
  AgentDetachResponseMessageSchema,
  CancelAgentResponseMessageSchema,
  SetAgentModeResponseMessageSchema,
  SetAgentModelResponseMessageSchema,
  SetAgentThinkingResponseMessageSchema,
  SetAgentFeatureResponseMessageSchema,
  AgentConfigApplyResponseMessageSchema,
  SendAgentMessageResponseMessageSchema,
  AgentRewindResponseMessageSchema,
  WaitForFinishResponseMessageSchema,
  AgentPermissionRequestMessageSchema,
  AgentPermissionResolvedMessageSchema,
  AgentAttentionRequiredMessageSchema,
  ClearAgentAttentionResponseMessageSchema,
  AgentStatusMessageSchema,
  CloseItemsResponseSchema,
] as const;
