/*
 * Describes the configuration that changes built-in providers or adds custom ones. Field shapes
 * are checked first by plain schemas; rules that depend on the provider's id or on several fields
 * together are checked over the whole map, where the id is known as the key. Problems are
 * collected and reported with their paths, so a user can see several at once. The built-in ids
 * from the catalog decide both what counts as custom and what can be extended.
 */
import { z } from "zod";
import { JsonObjectSchema } from "./json-value.ts";
import { AGENT_PROVIDER_IDS, isValidAgentProvider } from "./provider-catalog.ts";
import { AgentProviderSchema } from "./provider-records.ts";

// How a daemon's configuration launches and presents its providers.

const texts = z.array(z.string());
const textByName = z.record(z.string(), z.string());
/**
 * At least one element and no empty strings, so there is always a program name to start. `append`
 * uses the looser `texts`, where an empty argument or list is fine.
 */
const commandLine = z.array(z.string().min(1)).min(1);

/**
 * `mode` decides which other field counts: `append` may come without `args`, but `replace` without
 * `argv` fails.
 */
export const ProviderCommandSchema = z.discriminatedUnion("mode", [
  z.object({ mode: z.literal("default") }),
  z.object({ mode: z.literal("append"), args: texts.optional() }),
  z.object({ mode: z.literal("replace"), argv: commandLine }),
]);

export const ProviderRuntimeSettingsSchema = z.object({
  command: ProviderCommandSchema.optional(),
  env: textByName.optional(),
  disallowedTools: texts.optional(),
});

/**
 * Keys are any text, so this map, unlike `ProviderOverridesSchema`, doesn't check ids.
 */
export const AgentProviderRuntimeSettingsMapSchema = z.record(AgentProviderSchema, ProviderRuntimeSettingsSchema);

/** Which of the daemon's own tools the provider's agents get. */
export const ProviderRuvakToolsPolicySchema = z.object({
  enabled: z.boolean().optional(),
  disabledTools: texts.optional(),
});

export const ProviderProfileModelSchema = z.object({
  id: z.string().min(1),
  label: z.string().min(1),
  description: z.string().optional(),
  isDefault: z.boolean().optional(),
  thinkingOptions: z
    .array(
      z.object({
        id: z.string(),
        label: z.string(),
        description: z.string().optional(),
        isDefault: z.boolean().optional(),
      }),
    )
    .optional(),
});

/**
 * Each field is optional, so `{}` parses here. What a custom provider must declare is checked in
 * `findOverrideProblems`, because this schema can't see the id.
 */
export const ProviderOverrideSchema = z.object({
  /** The provider that this one is built on. */
  extends: z.string().optional(),
  label: z.string().optional(),
  description: z.string().optional(),
  command: commandLine.optional(),
  env: textByName.optional(),
  params: JsonObjectSchema.optional(),
  models: z.array(ProviderProfileModelSchema).optional(),
  /** Come on top of the provider's own models, where `models` takes their place. */
  additionalModels: z.array(ProviderProfileModelSchema).optional(),
  disallowedTools: texts.optional(),
  ruvakTools: ProviderRuvakToolsPolicySchema.optional(),
  enabled: z.boolean().optional(),
  order: z.number().optional(),
});
export type ProviderOverride = z.infer<typeof ProviderOverrideSchema>;

/**
 * Lower-case letter first, then lower-case letters, digits or hyphens: `my-agent2` fits, `Mine`
 * and `2fast` don't.
 */
const providerIdPattern = /^[a-z][a-z0-9-]*$/;
/**
 * "acp" can be extended but is not a provider id itself. Development providers are missing, so
 * extending `mock` is reported as unknown.
 */
const bases = [...AGENT_PROVIDER_IDS, "acp"];

/** What is wrong with one entry, each with the field that is at fault. */
function findOverrideProblems(id: string, override: ProviderOverride): { field?: string; message: string }[] {
  const { extends: base, label, command } = override;
  // Built-in ids need neither `extends` nor `label`, but the other checks apply to them too:
  // `claude` extending "acp" without a command is at fault. A custom `mine` with `{}` gives two
  // problems, `extends` and `label`.
  const isCustom = !isValidAgentProvider(id);
  return [
    !providerIdPattern.test(id) && { message: `Provider ID "${id}" must match ${providerIdPattern}.` },
    isCustom && !base && { field: "extends", message: `Custom provider "${id}" must declare extends.` },
    isCustom && !label && { field: "label", message: `Custom provider "${id}" must declare label.` },
    !!base &&
      !bases.includes(base) && { field: "extends", message: `Provider "${id}" extends unknown provider "${base}".` },
    base === "acp" &&
      !command && { field: "command", message: `Provider "${id}" extending "acp" must declare command.` },
  ].filter((problem) => problem !== false);
}

/**
 * Checks the map without changing it: an override is not merged with its base here.
 */
export const ProviderOverridesSchema = z
  .record(z.string(), ProviderOverrideSchema)
  .superRefine((overrides, context) => {
    for (const [id, override] of Object.entries(overrides)) {
      for (const { field, message } of findOverrideProblems(id, override)) {
        // A problem with the id itself has no field, so its path stops at the key: `["Mine"]` as
        // against `["Mine", "label"]`.
        context.addIssue({ code: "custom", path: field ? [id, field] : [id], message });
      }
    }
  });
