/*
 * Holds the shapes of a schedule: when it runs, what it runs, the runs it has had, and the record
 * that is stored. The small schemas are composed upwards, cadence and target into the stored
 * schedule and that into its summary, so a change low down reaches the messages too. The types are
 * inferred from the schemas and cannot drift from them.
 */
import { z } from "zod";
import { JsonObjectSchema } from "./json-value.ts";
import { AgentProviderSchema } from "./provider-records.ts";

/**
 * Trimming comes before the length check, so "  " becomes "" and fails, while " UTC " passes as
 * "UTC".
 */
const words = z.string().trim().min(1);

export const ScheduleStatusSchema = z.enum(["active", "paused", "completed"]);

/**
 * A cron expression only has to be non-blank here: "60 * * * *" passes, and validateCronExpression
 * is what finds the minute wrong.
 */
export const ScheduleCadenceSchema = z.discriminatedUnion("type", [
  z.object({ type: z.literal("every"), everyMs: z.int().min(1) }),
  z.object({ type: z.literal("cron"), expression: words, timezone: words.optional() }),
]);
export type ScheduleCadence = z.infer<typeof ScheduleCadenceSchema>;

const ScheduleIsolationSchema = z.enum(["local", "worktree"]);

/** How the agent of each run is made. */
export const ScheduleNewAgentConfigSchema = z.object({
  provider: AgentProviderSchema,
  cwd: words,
  modeId: words.optional(),
  model: words.optional(),
  thinkingOptionId: words.optional(),
  archiveOnFinish: z.boolean().optional(),
  isolation: ScheduleIsolationSchema.optional(),
  title: words.nullish(),
  providerOptions: JsonObjectSchema.optional(),
  /** By feature id. */
  featureValues: JsonObjectSchema.optional(),
  systemPrompt: z.string().optional(),
  /** By server name. */
  mcpServers: JsonObjectSchema.optional(),
});
export type ScheduleNewAgentConfig = z.infer<typeof ScheduleNewAgentConfigSchema>;

/** A null clears the value, an absent field keeps it. */
export const ScheduleNewAgentConfigPatchSchema = z.object({
  provider: words.optional(),
  model: words.nullish(),
  modeId: words.nullish(),
  thinkingOptionId: words.nullish(),
  archiveOnFinish: z.boolean().optional(),
  isolation: ScheduleIsolationSchema.optional(),
  cwd: words.optional(),
});
/**
 * Title, providerOptions, featureValues, systemPrompt and mcpServers have no key in the patch, and
 * z.object drops keys it does not list.
 */
export type ScheduleNewAgentConfigPatch = z.infer<typeof ScheduleNewAgentConfigPatchSchema>;

const agentTarget = z.object({ type: z.literal("agent"), agentId: z.guid() });
const newAgentTarget = z.object({ type: z.literal("new-agent"), config: ScheduleNewAgentConfigSchema });

export const ScheduleTargetSchema = z.discriminatedUnion("type", [agentTarget, newAgentTarget]);
export type ScheduleTarget = z.infer<typeof ScheduleTargetSchema>;

/** "self" is an agent that schedules itself; it is stored as one of the other two. */
export const ScheduleCreateTargetSchema = z.discriminatedUnion("type", [
  z.object({ type: z.literal("self"), agentId: z.guid() }),
  agentTarget,
  newAgentTarget,
]);

/**
 * Of these fields only workspaceId may be absent; the other nullable ones must be there, if only
 * as null.
 */
export const ScheduleRunSchema = z.object({
  id: z.string(),
  scheduledFor: z.string(),
  startedAt: z.string(),
  endedAt: z.string().nullable(),
  status: z.enum(["running", "succeeded", "failed"]),
  agentId: z.guid().nullable(),
  workspaceId: z.string().nullish(),
  output: z.string().nullable(),
  error: z.string().nullable(),
});
export type ScheduleRun = z.infer<typeof ScheduleRunSchema>;

export const StoredScheduleSchema = z.object({
  id: z.string(),
  name: z.string().nullable(),
  prompt: z.string().min(1),
  cadence: ScheduleCadenceSchema,
  target: ScheduleTargetSchema,
  status: ScheduleStatusSchema,
  createdAt: z.string(),
  updatedAt: z.string(),
  nextRunAt: z.string().nullable(),
  lastRunAt: z.string().nullable(),
  pausedAt: z.string().nullable(),
  /** No runs after this time. */
  expiresAt: z.string().nullable(),
  /** Null: no limit. */
  maxRuns: z.int().min(1).nullable(),
  runs: z.array(ScheduleRunSchema),
});
export type StoredSchedule = z.infer<typeof StoredScheduleSchema>;

/**
 * Derived, so a field added to the stored schedule shows up here as well. Parsing a whole stored
 * schedule with it drops the runs.
 */
export const ScheduleSummarySchema = StoredScheduleSchema.omit({ runs: true });
export type ScheduleSummary = z.infer<typeof ScheduleSummarySchema>;
