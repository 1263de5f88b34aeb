/*
 * Defines the messages by which a client asks a host about its providers: their models, modes,
 * features, availability, usage, diagnostics and slash commands, and the snapshot that gathers
 * much of this in one record. Field groups that recur are declared once and spread into the
 * messages, so a change to a group reaches each message that uses it. Requests are gathered in the
 * inbound list at the end, responses and the one push in the outbound list. A snapshot refresh is
 * only acknowledged by its response; the result arrives separately through the push.
 */
import { z } from "zod";
import { AgentFeatureSchema } from "./agent-records.ts";
import { JsonObjectSchema } from "./json-value.ts";
import { push, request, response } from "./message.ts";
import {
  AgentModeDefinitionSchema,
  AgentModelDefinitionSchema,
  AgentProviderSchema,
  CompactProviderSnapshotSchema,
  ProviderSnapshotEntrySchema,
} from "./provider-records.ts";
import { ProviderUsageSchema } from "./provider-usage.ts";
import { recordList } from "./record-list.ts";

/**
 * A short name so that the field can be written in shorthand in the schemas below. It accepts any
 * text, so an id that the catalog lacks still parses.
 */
const provider = AgentProviderSchema;
/** Absent: the host as a whole. */
const cwd = z.string().optional();
/** With an error text, the list beside it is not to be used. */
const listingFields = { error: z.string().nullish(), fetchedAt: z.string() };

/** What an agent would be made with that doesn't exist yet. */
export const DraftCommandConfigSchema = z.object({
  provider,
  cwd: z.string(),
  modeId: z.string().optional(),
  model: z.string().optional(),
  thinkingOptionId: z.string().optional(),
  /** By feature id. */
  featureValues: JsonObjectSchema.optional(),
});
/**
 * `provider` and `cwd` are the only fields sure to be present; the rest may be `undefined` when
 * the user has not chosen yet.
 */
export type DraftCommandConfig = z.infer<typeof DraftCommandConfigSchema>;

export const ListProviderModelsRequestMessageSchema = request("list_provider_models_request", { provider, cwd });
/**
 * `models` is optional so that a failed listing can leave it out and carry `error` instead.
 * `fetchedAt` is required in both cases.
 */
export const ListProviderModelsResponseMessageSchema = response("list_provider_models_response", {
  provider,
  models: z.array(AgentModelDefinitionSchema).optional(),
  ...listingFields,
});
/**
 * Only the payload, without the envelope that `response` puts around it.
 */
export type ListProviderModelsPayload = z.infer<typeof ListProviderModelsResponseMessageSchema>["payload"];

export const ListProviderModesRequestMessageSchema = request("list_provider_modes_request", { provider, cwd });
/**
 * Unlike the catalog's own modes, these carry no `isUnattended`: the mode schema doesn't declare
 * it, and a plain Zod object drops undeclared keys when parsing.
 */
export const ListProviderModesResponseMessageSchema = response("list_provider_modes_response", {
  provider,
  modes: z.array(AgentModeDefinitionSchema).optional(),
  ...listingFields,
});

/**
 * Provider and directory travel inside `draftConfig`, with the chosen mode and model beside them,
 * so they are not repeated at the top level as in the two listings above.
 */
export const ListProviderFeaturesRequestMessageSchema = request("list_provider_features_request", {
  draftConfig: DraftCommandConfigSchema,
});
export const ListProviderFeaturesResponseMessageSchema = response("list_provider_features_response", {
  provider,
  features: z.array(AgentFeatureSchema).optional(),
  ...listingFields,
});

/**
 * One provider's own state. Its `error` concerns that provider alone, while the `error` beside the
 * `providers` list concerns the listing as a whole.
 */
export const ProviderAvailabilitySchema = z.object({
  provider,
  available: z.boolean(),
  error: z.string().nullish(),
});

export const ListAvailableProvidersRequestMessageSchema = request("list_available_providers_request");
export const ListAvailableProvidersResponseSchema = response("list_available_providers_response", {
  providers: z.array(ProviderAvailabilitySchema),
  ...listingFields,
});

/**
 * A snapshot comes in one of three forms: the `entries` themselves; a `compactSnapshot`, which replaces them; or
 * only the `snapshotHash` of one that the client already holds.
 */
const snapshotFields = {
  cwd,
  entries: recordList(ProviderSnapshotEntrySchema),
  compactSnapshot: CompactProviderSnapshotSchema.optional(),
  snapshotHash: z.string().optional(),
  /** By provider: when its facts were fetched. */
  fetchedAt: z.record(z.string(), z.string()).optional(),
  generatedAt: z.string(),
};
/**
 * A client that holds a snapshot sends its hash as `ifNoneMatch`; one that holds none leaves it
 * out.
 */
export const GetProvidersSnapshotRequestMessageSchema = request("get_providers_snapshot_request", {
  cwd,
  /** The hash of a snapshot that the client already holds. */
  ifNoneMatch: z.string().optional(),
});
/**
 * `notModified` belongs to the answer alone, because only a request can name a hash to compare
 * with. The push below shares the remaining snapshot fields.
 */
export const GetProvidersSnapshotResponseMessageSchema = response("get_providers_snapshot_response", {
  ...snapshotFields,
  notModified: z.boolean().optional(),
});
/**
 * Derived from the response, so it includes `notModified` but not the push's `subscriptionId`.
 */
export type ProvidersSnapshotPayload = z.infer<typeof GetProvidersSnapshotResponseMessageSchema>["payload"];
/**
 * Sent without a request of its own, hence its place in the outbound list with no inbound partner.
 */
export const ProvidersSnapshotUpdateMessageSchema = push("providers_snapshot_update", {
  subscriptionId: z.string().optional(),
  ...snapshotFields,
});

/**
 * `providers` narrows the refresh to those named. It is optional, and an empty array parses as
 * well, so the two reach the handler as different values.
 */
export const RefreshProvidersSnapshotRequestMessageSchema = request("refresh_providers_snapshot_request", {
  cwd,
  providers: z.array(provider).optional(),
});
/** Says only that the daemon has begun; the new snapshot comes as a push. */
export const RefreshProvidersSnapshotResponseMessageSchema = response("refresh_providers_snapshot_response", {
  acknowledged: z.boolean(),
});

export const ProviderDiagnosticRequestMessageSchema = request("provider_diagnostic_request", { provider });
export const ProviderDiagnosticResponseMessageSchema = response("provider_diagnostic_response", {
  provider,
  diagnostic: z.string(),
});

export const ProviderUsageListRequestMessageSchema = request("provider.usage.list.request");
/**
 * Has no `error` field for the listing as a whole, unlike the responses built on `listingFields`.
 */
export const ProviderUsageListResponseMessageSchema = response("provider.usage.list.response", {
  fetchedAt: z.string(),
  providers: recordList(ProviderUsageSchema),
});

/** A slash command. */
export const AgentCommandSchema = z.object({
  name: z.string(),
  description: z.string(),
  argumentHint: z.string(),
  kind: z.enum(["command", "skill"]).optional().catch("command"),
});
/**
 * A `kind` other than the two declared words parses to "command" instead of failing the whole
 * record, so this type never holds an unknown kind, though it may hold `undefined`.
 */
export type AgentCommand = z.infer<typeof AgentCommandSchema>;

/**
 * `agentId` is required even when `draftConfig` is given, and the response carries an `agentId`
 * too.
 */
export const ListCommandsRequestSchema = request("list_commands_request", {
  agentId: z.string(),
  /** Asks for the commands of an agent like this in place of the agent's own. */
  draftConfig: DraftCommandConfigSchema.optional(),
});
/**
 * `error` must be present here, as text or null; leaving it out fails, where the `nullish` errors
 * above would accept that.
 */
export const ListCommandsResponseSchema = response("list_commands_response", {
  agentId: z.string(),
  commands: recordList(AgentCommandSchema),
  error: z.string().nullable(),
});

/**
 * A request schema has to be listed here as well as declared. `as const` keeps the array a tuple,
 * so each schema's own type survives instead of blurring into one element type.
 */
export const providerInboundMessages = [
  ListProviderModelsRequestMessageSchema,
  ListProviderModesRequestMessageSchema,
  ListProviderFeaturesRequestMessageSchema,
  ListAvailableProvidersRequestMessageSchema,
  GetProvidersSnapshotRequestMessageSchema,
  RefreshProvidersSnapshotRequestMessageSchema,
  ProviderDiagnosticRequestMessageSchema,
  ProviderUsageListRequestMessageSchema,
  ListCommandsRequestSchema,
] as const;

/**
 * The counterpart for what the host sends. It holds one entry more than the inbound list, the
 * snapshot push, so the two can't be paired by position.
 */
export const providerOutboundMessages = [
  ListProviderModelsResponseMessageSchema,
  ListProviderModesResponseMessageSchema,
  ListProviderFeaturesResponseMessageSchema,
  ListAvailableProvidersResponseSchema,
  GetProvidersSnapshotResponseMessageSchema,
  ProvidersSnapshotUpdateMessageSchema,
  RefreshProvidersSnapshotResponseMessageSchema,
  ProviderDiagnosticResponseMessageSchema,
  ProviderUsageListResponseMessageSchema,
  ListCommandsResponseSchema,
] as const;
