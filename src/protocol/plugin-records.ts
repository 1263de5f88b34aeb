import { z } from "zod";

export const PluginIdSchema = z.string().regex(/^[a-z][a-z0-9-]*$/);

/** The app versions that the plugin's client bundle asks for. */
export const PluginRequirementsSchema = z.object({ ruvak: z.string().optional() });
export type PluginRequirements = z.infer<typeof PluginRequirementsSchema>;

export const DirectoryPluginSourceSchema = z.strictObject({
  source: z.literal("directory"),
  path: z.string().min(1),
  enabled: z.boolean().optional(),
});
/** A plugin as the daemon's configuration names it. */
export const PluginSourceSchema = z.discriminatedUnion("source", [DirectoryPluginSourceSchema]);

/** The plugin's folder in its repository or package; "." is the root. */
const pluginPath = z.string();
export const PluginSourceIdentitySchema = z.discriminatedUnion("kind", [
  z.object({ kind: z.literal("directory"), path: z.string() }),
  z.object({ kind: z.literal("git"), remote: z.string(), pluginPath }),
  z.object({ kind: z.literal("npm"), packageName: z.string(), pluginPath }),
]);
export type PluginSourceIdentity = z.infer<typeof PluginSourceIdentitySchema>;

export const PluginInstallationSchema = z.object({
  identity: PluginSourceIdentitySchema,
  /** A commit or a package version. */
  currentRevision: z.string().optional(),
});
export type PluginInstallation = z.infer<typeof PluginInstallationSchema>;

export const PluginNpmInstallationSchema = z.object({
  packageName: z.string(),
  requestedSpec: z.string(),
  version: z.string(),
  integrity: z.string(),
});

export const PluginStatusSchema = z.enum(["running", "disabled", "failed"]);
export type PluginStatus = z.infer<typeof PluginStatusSchema>;

export const PluginCatalogEntrySchema = z.object({
  id: PluginIdSchema,
  /** The code that the app runs; empty when the plugin has none. */
  clientBundle: z.string(),
  requirements: PluginRequirementsSchema.optional(),
});
export type PluginCatalogEntry = z.infer<typeof PluginCatalogEntrySchema>;

const installedFrom = z.enum(["directory", "git"]);

export const PluginListItemSchema = z.object({
  id: PluginIdSchema,
  description: z.string().optional(),
  /** Where it lies on the host. */
  path: z.string(),
  enabled: z.boolean(),
  status: PluginStatusSchema,
  source: installedFrom.optional(),
  npm: PluginNpmInstallationSchema.optional(),
  installation: PluginInstallationSchema.optional(),
  remote: z.string().optional(),
  ref: z.string().optional(),
  commit: z.string().optional(),
  error: z.string().optional(),
});
export type PluginListItem = z.infer<typeof PluginListItemSchema>;

export const PluginLogEntrySchema = z.object({
  sequence: z.int().min(0),
  timestamp: z.iso.datetime(),
  stream: z.enum(["stdout", "stderr"]),
  message: z.string(),
});
export type PluginLogEntry = z.infer<typeof PluginLogEntrySchema>;
