import { z } from "zod";
import { AgentProfileSchema } from "./agent-profiles.ts";
import { AgentSkillSelectionSchema } from "./agent-skills.ts";
import { PluginIdSchema, PluginSourceSchema } from "./plugin-records.ts";
import { ProviderRuvakToolsPolicySchema } from "./provider-overrides.ts";
import { TerminalProfileSchema } from "./terminal-records.ts";

/** What a daemon can grant to a hub. */
export const DAEMON_PERMISSIONS = [
  "daemon.read",
  "daemon.manage",
  "tunnel.manage",
  "access.manage",
  "workspace.read",
  "workspace.write",
  "workspace.manage",
  "automation.manage",
  "hub.execute",
] as const;
export const DaemonPermissionSchema = z.enum(DAEMON_PERMISSIONS);
export type DaemonPermission = z.infer<typeof DaemonPermissionSchema>;

// The configuration's records are open: what newer daemons keep in them survives a client that edits them.

export const DaemonRelayConfigSchema = z.looseObject({ enabled: z.boolean() });
export const BrowserToolsConfigSchema = z.looseObject({ enabled: z.boolean().default(false) });

export const MetadataGenerationProviderSchema = z.looseObject({
  provider: z.string().min(1),
  model: z.string().min(1).optional(),
  thinkingOptionId: z.string().min(1).optional(),
});
export type MetadataGenerationProvider = z.infer<typeof MetadataGenerationProviderSchema>;

/** The models that write titles and the like: the first entry is preferred, and with none the daemon chooses. */
export const MetadataGenerationConfigSchema = z.looseObject({
  providers: z.array(MetadataGenerationProviderSchema).default([]),
});

export const DaemonProviderModelSchema = z.looseObject({
  id: z.string().min(1),
  label: z.string().min(1),
  description: z.string().optional(),
  isDefault: z.boolean().optional(),
});
export type DaemonProviderModel = z.infer<typeof DaemonProviderModelSchema>;

export const DaemonProviderConfigSchema = z.looseObject({
  ruvakTools: ProviderRuvakToolsPolicySchema.optional(),
  enabled: z.boolean().optional(),
  additionalModels: z.array(DaemonProviderModelSchema).optional(),
});

const trueOrNames = z.union([z.literal(true), z.array(z.string())]).optional();
const positive = z.int().min(1);
const providers = z.record(z.string(), DaemonProviderConfigSchema);

/** What a patch may carry as it stands in the configuration. */
const sharedFields = {
  terminalProfiles: z.array(TerminalProfileSchema).optional(),
  agentProfiles: z.array(AgentProfileSchema).optional(),
  pluginsEnabled: z.boolean().optional(),
  plugins: z.record(PluginIdSchema, PluginSourceSchema).optional(),
};

/** A daemon's settings, as far as clients see and change them. */
export const MutableDaemonConfigSchema = z.looseObject({
  relay: DaemonRelayConfigSchema.optional(),
  /** `injectIntoAgents`: the agents get the daemon's own tools. */
  mcp: z.looseObject({ enabled: z.boolean().optional(), injectIntoAgents: z.boolean() }),
  hostnames: trueOrNames,
  cors: z.looseObject({ allowedOrigins: z.array(z.string()) }).optional(),
  trustedProxies: trueOrNames,
  git: z.object({ maxProcessesPerSecond: positive, maxProcessConcurrency: positive }).optional(),
  app: z.object({ baseUrl: z.string() }).optional(),
  catalogRefreshTimeoutMs: positive.optional(),
  /** Whether agents may use the app's browser tabs. */
  browserTools: BrowserToolsConfigSchema.default({ enabled: false }),
  providers: providers.default({}),
  metadataGeneration: MetadataGenerationConfigSchema.default({ providers: [] }),
  autoArchiveAfterMerge: z.boolean().default(false),
  enableTerminalAgentHooks: z.boolean().default(false),
  appendSystemPrompt: z.string().default(""),
  skills: z.strictObject({ selection: AgentSkillSelectionSchema.optional() }).optional(),
  ...sharedFields,
});
export type MutableDaemonConfig = z.infer<typeof MutableDaemonConfigSchema>;

/**
 * What to change. Records change in the keys that they give; lists replace the stored ones.
 * Beware: a `browserTools` without `enabled` turns the tools off, and a `metadataGeneration` without `providers`
 * empties the list.
 */
export const MutableDaemonConfigPatchSchema = z.looseObject({
  relay: DaemonRelayConfigSchema.partial().optional(),
  mcp: z.looseObject({ injectIntoAgents: z.boolean().optional() }).optional(),
  browserTools: BrowserToolsConfigSchema.optional(),
  providers: providers.optional(),
  removeProviders: z.array(z.string().min(1)).optional(),
  metadataGeneration: MetadataGenerationConfigSchema.optional(),
  autoArchiveAfterMerge: z.boolean().optional(),
  enableTerminalAgentHooks: z.boolean().optional(),
  appendSystemPrompt: z.string().optional(),
  ...sharedFields,
});
/** As callers write it, before the defaults are filled in. */
export type MutableDaemonConfigPatch = z.input<typeof MutableDaemonConfigPatchSchema>;
