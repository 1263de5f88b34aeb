/*
 * Describes what an agent is started with: provider, directory, model settings, tool servers and
 * tools allowed in advance. Creation requests carry the whole config, and resuming accepts any
 * part of it as overrides.
 */
import { z } from "zod";
import { JsonObjectSchema } from "./json-value.ts";
import { AgentProviderSchema } from "./provider-records.ts";

/**
 * Counted after trimming: 200 spaces and an "a" give a title of length 1, which passes, while 201
 * letters fail. A blank title is trimmed to "" and refused; null or no title is accepted.
 */
export const MAX_EXPLICIT_AGENT_TITLE_CHARS = 200;

/**
 * Values must be strings: a port goes in as "8080", not 8080.
 */
const textByName = z.record(z.string(), z.string());

export const McpServerConfigSchema = z.discriminatedUnion("type", [
  z.object({
    type: z.literal("stdio"),
    command: z.string(),
    args: z.array(z.string()).optional(),
    env: textByName.optional(),
    alwaysLoad: z.boolean().optional(),
  }),
  z.object({
    type: z.literal("http"),
    url: z.string(),
    headers: textByName.optional(),
    alwaysLoad: z.boolean().optional(),
  }),
  z.object({
    type: z.literal("sse"),
    url: z.string(),
    headers: textByName.optional(),
    alwaysLoad: z.boolean().optional(),
  }),
]);

/** Tools that the agent may use without asking. */
export const AgentToolPolicySchema = z.strictObject({
  preapproved: z.array(
    z.strictObject({ kind: z.literal("mcp"), server: z.string().trim().min(1), tool: z.string().trim().min(1) }),
  ),
});

/** What a new agent is made with. */
export const AgentSessionConfigSchema = z.object({
  provider: AgentProviderSchema,
  cwd: z.string(),
  modeId: z.string().optional(),
  model: z.string().optional(),
  thinkingOptionId: z.string().optional(),
  /** By feature id. */
  featureValues: JsonObjectSchema.optional(),
  title: z.string().trim().min(1).max(MAX_EXPLICIT_AGENT_TITLE_CHARS).nullish(),
  /** The provider's own options, passed on untouched. */
  providerOptions: JsonObjectSchema.optional(),
  toolPolicy: AgentToolPolicySchema.optional(),
  systemPrompt: z.string().optional(),
  /** By server name. */
  mcpServers: z.record(z.string(), McpServerConfigSchema).optional(),
});
/**
 * Only `provider` and `cwd` are required. `toolPolicy` is strict: an unknown key in it fails the
 * config instead of being silently dropped.
 */
export type AgentSessionConfig = z.infer<typeof AgentSessionConfigSchema>;

/** Where to put the git worktree of a new agent. */
export const CreateAgentWorktreeTargetSchema = z.discriminatedUnion("mode", [
  z.object({ mode: z.literal("branch-off"), newBranch: z.string().min(1), base: z.string().min(1).optional() }),
  z.object({ mode: z.literal("checkout-branch"), branch: z.string().min(1) }),
  z.object({ mode: z.literal("checkout-pr"), prNumber: z.int().min(1) }),
]);
