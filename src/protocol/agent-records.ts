/*
 * Describes an agent as the daemon reports it: a snapshot with its status, settings, capabilities,
 * open permission requests and usage. The smaller records come first and are nested in the
 * snapshot, from which the short list item is then derived. Types are inferred from the schemas,
 * so they describe data after parsing, with the defaults filled in.
 */
import { z } from "zod";
import { AgentPermissionRequestPayloadSchema } from "./agent-permissions.ts";
import { JsonObjectSchema } from "./json-value.ts";
import { AgentModeDefinitionSchema, AgentProviderSchema, AgentSelectOptionSchema } from "./provider-records.ts";
import { recordList } from "./record-list.ts";

/**
 * The one source for the schema and the type below. `as const` is needed: with a plain string
 * array the type `AgentStatus` would widen to string.
 */
export const AGENT_LIFECYCLE_STATUSES = ["initializing", "idle", "running", "error", "closed"] as const;
export const AgentStatusSchema = z.enum(AGENT_LIFECYCLE_STATUSES);
/**
 * A closed list without a fallback: a snapshot with any other status fails to parse.
 */
export type AgentStatus = z.infer<typeof AgentStatusSchema>;

export const AgentAttentionReasonSchema = z.enum(["finished", "error", "permission"]);
export type AgentAttentionReason = z.infer<typeof AgentAttentionReasonSchema>;

/** What a message does to the turn that is under way. */
export const ActiveTurnBehaviorSchema = z.enum(["interrupt", "steer"]);
export type ActiveTurnBehavior = z.infer<typeof ActiveTurnBehaviorSchema>;

/**
 * Shared by toggles and selects, which differ in `type`, `value` and `options`.
 */
const featureFields = {
  id: z.string(),
  label: z.string(),
  description: z.string().optional(),
  tooltip: z.string().optional(),
  icon: z.string().optional(),
};
export const AgentFeatureToggleSchema = z.object({ type: z.literal("toggle"), ...featureFields, value: z.boolean() });
export const AgentFeatureSelectSchema = z.object({
  type: z.literal("select"),
  ...featureFields,
  /** The id of the chosen option. */
  value: z.string().nullable(),
  options: z.array(AgentSelectOptionSchema),
});
/** A switch or choice that the provider defines. */
export const AgentFeatureSchema = z.discriminatedUnion("type", [AgentFeatureToggleSchema, AgentFeatureSelectSchema]);
/**
 * Check `type` before using `value`: it is a boolean for a toggle and a string or null for a
 * select. That a select's value is among its options is not checked.
 */
export type AgentFeature = z.infer<typeof AgentFeatureSchema>;

/**
 * Open for new flags: `catchall` keeps unknown keys, which a plain `z.object` would strip, but
 * demands booleans. So `later: true` survives and `later: "yes"` fails the object. A sender that
 * does not know the rewind flags counts as not supporting them, while `supportsSessionListing`
 * stays undefined when absent. A new named flag should be optional or have a default, or else
 * flags from older senders no longer parse.
 */
export const AgentCapabilityFlagsSchema = z
  .object({
    supportsStreaming: z.boolean(),
    supportsSessionPersistence: z.boolean(),
    supportsSessionListing: z.boolean().optional(),
    supportsDynamicModes: z.boolean(),
    supportsMcpServers: z.boolean(),
    supportsReasoningStream: z.boolean(),
    supportsToolInvocations: z.boolean(),
    supportsRewindConversation: z.boolean().default(false),
    supportsRewindFiles: z.boolean().default(false),
    supportsRewindBoth: z.boolean().default(false),
  })
  .catchall(z.boolean());
/**
 * The rewind flags are required in this type because their defaults are already applied; code that
 * builds such an object by hand has to set them.
 */
export type AgentCapabilityFlags = z.infer<typeof AgentCapabilityFlagsSchema>;

/**
 * Each figure is optional, so one that was not reported stays apart from a real 0. Check for
 * undefined before calculating with them.
 */
export const AgentUsageSchema = z.object({
  inputTokens: z.number().optional(),
  cachedInputTokens: z.number().optional(),
  outputTokens: z.number().optional(),
  totalCostUsd: z.number().optional(),
  contextWindowMaxTokens: z.number().optional(),
  contextWindowUsedTokens: z.number().optional(),
});
export type AgentUsage = z.infer<typeof AgentUsageSchema>;

/**
 * An open turn always has an id, but its start may be unknown, so a display of elapsed time has to
 * cope with null.
 */
export const AgentActiveTurnSchema = z.object({ turnId: z.string(), startedAt: z.string().nullable() });

/** What the provider's process really runs. */
export const AgentRuntimeInfoSchema = z.object({
  provider: AgentProviderSchema,
  sessionId: z.string().nullable(),
  model: z.string().nullish(),
  thinkingOptionId: z.string().nullish(),
  modeId: z.string().nullish(),
  extra: JsonObjectSchema.optional(),
});

/** What it takes to resume the provider's conversation later. */
export const AgentPersistenceHandleSchema = z.object({
  provider: AgentProviderSchema,
  sessionId: z.string(),
  nativeHandle: z.string().optional(),
  metadata: JsonObjectSchema.optional(),
});

/** Something to tell the user about a change that was made. */
export const ProviderNoticeSchema = z.object({ type: z.enum(["info", "warning", "error"]), message: z.string() });
export type ProviderNotice = z.infer<typeof ProviderNoticeSchema>;

/**
 * Nullable fields such as `model` and `title` must be sent even when empty, while nullish and
 * optional ones may be missing. A new field should be of the second sort or have a default, or
 * snapshots from senders without it fail. Times are checked only for being strings.
 */
export const AgentSnapshotPayloadSchema = z.object({
  id: z.string(),
  provider: AgentProviderSchema,
  cwd: z.string(),
  workspaceId: z.string().optional(),
  model: z.string().nullable(),
  features: recordList(AgentFeatureSchema).optional(),
  thinkingOptionId: z.string().nullish(),
  effectiveThinkingOptionId: z.string().nullish(),
  createdAt: z.string(),
  updatedAt: z.string(),
  lastUserMessageAt: z.string().nullable(),
  status: AgentStatusSchema,
  /** Null: no open turn. Absent: not reported, and then the status "running" means an open one. */
  activeTurn: AgentActiveTurnSchema.nullish(),
  capabilities: AgentCapabilityFlagsSchema,
  currentModeId: z.string().nullable(),
  availableModes: recordList(AgentModeDefinitionSchema),
  pendingPermissions: recordList(AgentPermissionRequestPayloadSchema),
  persistence: AgentPersistenceHandleSchema.nullable(),
  runtimeInfo: AgentRuntimeInfoSchema.optional(),
  lastUsage: AgentUsageSchema.optional(),
  lastError: z.string().optional(),
  title: z.string().nullable(),
  labels: z.record(z.string(), z.string()).default({}),
  requiresAttention: z.boolean().optional(),
  attentionReason: AgentAttentionReasonSchema.nullish(),
  attentionTimestamp: z.string().nullish(),
  archivedAt: z.string().nullish(),
  providerUnavailable: z.boolean().optional(),
});
/**
 * `labels` is always an object here: an absent one becomes {} in parsing.
 */
export type AgentSnapshotPayload = z.infer<typeof AgentSnapshotPayloadSchema>;

/**
 * Takes over the listed fields with their rules, including the default for `labels`. A field added
 * to the snapshot does not appear here until it is listed too, and parsing strips what is not.
 */
export const AgentListItemPayloadSchema = AgentSnapshotPayloadSchema.pick({
  id: true,
  title: true,
  provider: true,
  model: true,
  thinkingOptionId: true,
  effectiveThinkingOptionId: true,
  status: true,
  cwd: true,
  createdAt: true,
  updatedAt: true,
  lastUserMessageAt: true,
  archivedAt: true,
  requiresAttention: true,
  attentionReason: true,
  attentionTimestamp: true,
  labels: true,
  providerUnavailable: true,
}).extend({ shortId: z.string() });

/** A conversation held with a provider's own tool, which can be imported as an agent. */
export const RecentProviderSessionDescriptorPayloadSchema = z.object({
  providerId: z.string(),
  providerLabel: z.string(),
  providerHandleId: z.string(),
  cwd: z.string(),
  title: z.string().nullable(),
  firstPromptPreview: z.string().nullable(),
  lastPromptPreview: z.string().nullable(),
  lastActivityAt: z.string(),
});
/**
 * `providerId` and `providerHandleId` are one of the two pairs by which an import request names a
 * conversation, so an entry holds what such a request needs.
 */
export type RecentProviderSessionDescriptor = z.infer<typeof RecentProviderSessionDescriptorPayloadSchema>;
