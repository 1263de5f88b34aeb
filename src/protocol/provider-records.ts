import { z } from "zod";
import { JsonObjectSchema } from "./json-value.ts";

/** Any text: hosts bring providers of their own besides the built-in ones. */
export const AgentProviderSchema = z.string();

/** A reasoning level, or an option of a feature that is a choice. */
export const AgentSelectOptionSchema = z.object({
  id: z.string(),
  label: z.string(),
  description: z.string().optional(),
  isDefault: z.boolean().optional(),
  metadata: JsonObjectSchema.optional(),
});
export type AgentSelectOption = z.infer<typeof AgentSelectOptionSchema>;

export const AgentModelDefinitionSchema = z.object({
  provider: AgentProviderSchema,
  id: z.string(),
  /** Other ids of the same model. */
  aliases: z.array(z.string()).optional(),
  /** False hides it from pickers. */
  isSelectable: z.boolean().optional(),
  label: z.string(),
  description: z.string().optional(),
  isDefault: z.boolean().optional(),
  metadata: JsonObjectSchema.optional(),
  contextWindowMaxTokens: z.number().optional(),
  thinkingOptions: z.array(AgentSelectOptionSchema).optional(),
  defaultThinkingOptionId: z.string().optional(),
});
export type AgentModelDefinition = z.infer<typeof AgentModelDefinitionSchema>;

export const AgentModeDefinitionSchema = z.object({
  id: z.string(),
  label: z.string(),
  description: z.string().optional(),
  icon: z.string().optional(),
  colorTier: z.string().optional(),
});
export type AgentModeDefinition = z.infer<typeof AgentModeDefinitionSchema>;

/** What a host knows about one provider. */
export const ProviderSnapshotEntrySchema = z.object({
  provider: AgentProviderSchema,
  status: z.enum(["ready", "loading", "error", "unavailable"]),
  enabled: z.boolean().default(true),
  source: z.enum(["builtin", "custom"]).optional(),
  error: z.string().optional(),
  models: z.array(AgentModelDefinitionSchema).optional(),
  modes: z.array(AgentModeDefinitionSchema).optional(),
  fetchedAt: z.string().optional(),
  label: z.string().optional(),
  description: z.string().optional(),
  /** Markup from the host: draw it as an image, never as part of the page. */
  iconSvg: z.string().optional(),
  defaultModeId: z.string().nullish(),
});
export type ProviderSnapshotEntry = z.infer<typeof ProviderSnapshotEntrySchema>;

// The compact form: models that offer the same reasoning levels share one table entry.

export const ProviderSnapshotThinkingSetSchema = z.object({
  options: z.array(AgentSelectOptionSchema),
  defaultOptionId: z.string().optional(),
});
export type ProviderSnapshotThinkingSet = z.infer<typeof ProviderSnapshotThinkingSetSchema>;

export const CompactProviderSnapshotModelSchema = AgentModelDefinitionSchema.omit({
  provider: true,
  thinkingOptions: true,
}).extend({
  /** A position in `thinkingSets`. */
  thinkingSet: z.int().min(0).optional(),
});
export type CompactProviderSnapshotModel = z.infer<typeof CompactProviderSnapshotModelSchema>;

export const CompactProviderSnapshotEntrySchema = ProviderSnapshotEntrySchema.extend({
  models: z.array(CompactProviderSnapshotModelSchema).optional(),
});

export const CompactProviderSnapshotSchema = z.object({
  entries: z.array(CompactProviderSnapshotEntrySchema),
  thinkingSets: z.array(ProviderSnapshotThinkingSetSchema),
});
export type CompactProviderSnapshot = z.infer<typeof CompactProviderSnapshotSchema>;
