import { z } from "zod";
import {
  PluginIdSchema,
  PluginInstallationSchema,
  PluginListItemSchema,
  PluginNpmInstallationSchema,
  PluginSourceIdentitySchema,
} from "./plugin-records.ts";

/** How far an installed plugin is behind its source. */
export const PluginSourceStatusItemSchema = z.object({
  id: PluginIdSchema,
  source: z.enum(["directory", "git"]),
  npm: PluginNpmInstallationSchema.optional(),
  installation: PluginInstallationSchema.optional(),
  path: z.string(),
  remote: z.string().optional(),
  ref: z.string().optional(),
  currentCommit: z.string().optional(),
  latestCommit: z.string().optional(),
  commitsBehind: z.int().min(0).optional(),
  updateAvailable: z.boolean().optional(),
});

export const PluginSourceUpdateItemSchema = z.object({
  id: PluginIdSchema,
  previousCommit: z.string(),
  currentCommit: z.string(),
  commits: z.int().min(0),
  updated: z.boolean(),
});

// A reviewed update: the daemon previews it, and the client sends back exactly the proposal that the user saw.

/** What to update to, as the user names it. */
export const PluginUpdateSelectionSchema = z.discriminatedUnion("kind", [
  z.object({ kind: z.literal("git"), ref: z.string().min(1) }),
  z.object({ kind: z.literal("npm"), version: z.string().min(1) }),
]);

/** The exact version of what that names. */
export const PluginUpdateTargetSchema = z.discriminatedUnion("kind", [
  z.object({ kind: z.literal("git"), commit: z.string().regex(/^[0-9a-f]{40,64}$/) }),
  z.object({
    kind: z.literal("npm"),
    version: z.string().min(1),
    resolved: z.url(),
    integrity: z.string().min(1),
  }),
]);

export const PluginUpdateProposalSchema = z.object({
  id: PluginIdSchema,
  /** The installation that the update starts from. */
  expected: z.object({
    identity: PluginSourceIdentitySchema,
    installationRoot: z.string(),
    revision: z.string(),
  }),
  target: PluginUpdateTargetSchema,
});
export type PluginUpdateProposal = z.infer<typeof PluginUpdateProposalSchema>;

export const PluginUpdatePreviewSchema = z.object({
  id: PluginIdSchema,
  outcome: z.enum(["update", "current", "installed-newer", "local", "error"]),
  current: PluginInstallationSchema.optional(),
  target: PluginUpdateTargetSchema.optional(),
  links: z.array(z.string()),
  proposal: PluginUpdateProposalSchema.optional(),
  error: z.string().optional(),
});

export const PluginUpdateResultSchema = z.object({
  id: PluginIdSchema,
  outcome: z.enum(["updated", "error"]),
  plugin: PluginListItemSchema.optional(),
  error: z.string().optional(),
  warning: z.string().optional(),
});
