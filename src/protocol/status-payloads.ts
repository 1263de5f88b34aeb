/*
 * Describes, as zod schemas, the payloads that a "status" message can carry, and joins them into
 * one union that picks the variant by the literal in `status`. Agents, the daemon's config and
 * plugin ids are checked by schemas imported from elsewhere. A payload with any other `status`
 * fails the union, so a new kind has to be listed there as well as declared.
 */
import { z } from "zod";
import { AgentSnapshotPayloadSchema } from "./agent-records.ts";
import { MutableDaemonConfigSchema } from "./daemon-config.ts";
import { PluginIdSchema } from "./plugin-records.ts";

// What "status" messages carry, besides the server info. Some answer a request, by its `requestId`.

export const AgentCreatedStatusPayloadSchema = z.object({
  status: z.literal("agent_created"),
  agent: AgentSnapshotPayloadSchema,
  agentId: z.string(),
  requestId: z.string(),
});

/**
 * Has no `agentId`: `requestId` is what ties the failure to the attempt.
 */
export const AgentCreateFailedStatusPayloadSchema = z.object({
  status: z.literal("agent_create_failed"),
  requestId: z.string(),
  error: z.string(),
  errorCode: z.string().optional(),
});

export const AgentResumedStatusPayloadSchema = z.object({
  status: z.literal("agent_resumed"),
  agent: AgentSnapshotPayloadSchema,
  agentId: z.string(),
  requestId: z.string(),
  timelineSize: z.number().optional(),
});

/**
 * Brings no agent snapshot, unlike the created and resumed payloads, so a reader can't update its
 * copy of the agent from this alone.
 */
export const AgentRefreshedStatusPayloadSchema = z.object({
  status: z.literal("agent_refreshed"),
  agentId: z.string(),
  requestId: z.string(),
  timelineSize: z.number().optional(),
});

export const RestartRequestedStatusPayloadSchema = z.object({
  status: z.literal("restart_requested"),
  clientId: z.string(),
  reason: z.string().optional(),
  requestId: z.string(),
});

export const ShutdownRequestedStatusPayloadSchema = z.object({
  status: z.literal("shutdown_requested"),
  clientId: z.string(),
  requestId: z.string(),
});

/**
 * Loose, unlike its neighbours: keys other than these two survive the parse, where `z.object`
 * would strip them.
 */
export const DaemonConfigChangedStatusPayloadSchema = z.looseObject({
  status: z.literal("daemon_config_changed"),
  config: MutableDaemonConfigSchema,
});

export const PluginCatalogChangedStatusPayloadSchema = z.object({
  status: z.literal("plugin_catalog_changed"),
  pluginId: PluginIdSchema,
});

export const PluginSettingsChangedStatusPayloadSchema = z.object({
  status: z.literal("plugin_settings_changed"),
  pluginId: PluginIdSchema,
  settingsId: z.string(),
});

/**
 * Each variant needs a `status` of its own, since zod refuses a discriminator value that occurs
 * twice.
 */
export const KnownStatusPayloadSchema = z.discriminatedUnion("status", [
  AgentCreatedStatusPayloadSchema,
  AgentCreateFailedStatusPayloadSchema,
  AgentResumedStatusPayloadSchema,
  AgentRefreshedStatusPayloadSchema,
  RestartRequestedStatusPayloadSchema,
  ShutdownRequestedStatusPayloadSchema,
  DaemonConfigChangedStatusPayloadSchema,
  PluginCatalogChangedStatusPayloadSchema,
  PluginSettingsChangedStatusPayloadSchema,
]);
export type KnownStatusPayload = z.infer<typeof KnownStatusPayloadSchema>;
