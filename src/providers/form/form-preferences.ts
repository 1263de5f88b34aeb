import { z } from "zod";
import { ownEntry } from "@/base/own-entry";

const text = z.string().optional();

/** By feature id: whether it is on, or the chosen option. */
export const FeatureValuesSchema = z.record(z.string(), z.union([z.boolean(), z.string(), z.null()]));
export type FeatureValues = z.infer<typeof FeatureValuesSchema>;

const ProviderPreferencesSchema = z.strictObject({
  model: text,
  mode: text,
  /** By model id. */
  thinkingByModel: z.record(z.string(), z.string()).optional(),
  featureValues: FeatureValuesSchema.optional(),
});
export type ProviderPreferences = z.infer<typeof ProviderPreferencesSchema>;

/** What was last chosen for an agent, on this device. */
export const FormPreferencesSchema = z.strictObject({
  /** Of the last choice. */
  provider: text,
  /** By provider id. */
  providerPreferences: z.record(z.string(), ProviderPreferencesSchema).optional(),
  /** Of earlier versions, until each host has made profiles of them. */
  favoriteModels: z.array(z.strictObject({ provider: z.string(), modelId: z.string() })).optional(),
  /** Of the last workspace that was made. */
  isolation: z.enum(["local", "worktree"]).optional(),
  launchTarget: z
    .discriminatedUnion("kind", [
      z.strictObject({ kind: z.literal("chat") }),
      z.strictObject({ kind: z.literal("terminal"), profileId: z.string() }),
    ])
    .optional(),
});
export type FormPreferences = z.infer<typeof FormPreferencesSchema>;

/** An earlier version kept one thinking option a provider, which belonged to the model beside it. */
const LegacyFormPreferencesSchema = z
  .strictObject({
    workingDir: text,
    provider: text,
    serverId: text,
    providerPreferences: z
      .record(
        z.string(),
        z
          .strictObject({ model: text, mode: text, thinkingOptionId: text })
          .transform(({ model, mode, thinkingOptionId }): ProviderPreferences => ({
            ...(model !== undefined && { model }),
            ...(mode !== undefined && { mode }),
            ...(model !== undefined &&
              thinkingOptionId !== undefined && { thinkingByModel: { [model]: thinkingOptionId } }),
          })),
      )
      .optional(),
  })
  .transform(({ provider, providerPreferences }): FormPreferences => ({
    ...(provider !== undefined && { provider }),
    ...(providerPreferences && { providerPreferences }),
  }));

export const StoredFormPreferencesSchema = z.union([FormPreferencesSchema, LegacyFormPreferencesSchema]);

export const DEFAULT_FORM_PREFERENCES: FormPreferences = {};

export function parseFormPreferences(value: unknown): FormPreferences {
  return StoredFormPreferencesSchema.safeParse(value).data ?? DEFAULT_FORM_PREFERENCES;
}

export function getProviderPreferences(
  { providerPreferences }: FormPreferences,
  provider: string | null | undefined,
): ProviderPreferences | undefined {
  return provider ? ownEntry(providerPreferences, provider) : undefined;
}

/** A field that is left out stays as it is. */
export interface ProviderPreferenceUpdates extends Omit<ProviderPreferences, "mode"> {
  /** Null forgets it. */
  mode?: string | null;
}

/** Remembers a choice, and with it the provider as that of the last one. */
export function mergeProviderPreferences({
  preferences,
  provider,
  updates: { model, mode, thinkingByModel, featureValues },
}: {
  preferences: FormPreferences;
  provider: string;
  updates: ProviderPreferenceUpdates;
}): FormPreferences {
  const before = getProviderPreferences(preferences, provider);
  const { mode: rememberedMode, ...rest } = before ?? {};
  const nextMode = mode === undefined ? rememberedMode : mode;
  const next: ProviderPreferences = {
    ...rest,
    ...(model !== undefined && { model }),
    ...(typeof nextMode === "string" && { mode: nextMode }),
    ...(thinkingByModel && { thinkingByModel: { ...rest.thinkingByModel, ...thinkingByModel } }),
    ...(featureValues && { featureValues: { ...rest.featureValues, ...featureValues } }),
  };
  return {
    ...preferences,
    provider,
    providerPreferences: { ...preferences.providerPreferences, [provider]: next },
  };
}

interface SelectionFields {
  preferences: FormPreferences;
  provider: string;
  modelId?: string;
  modeId?: string;
  thinkingOptionId?: string;
  /** A host may keep any JSON in a profile: what does not fit is left out. */
  featureValues?: unknown;
}

function describeSelection({ modelId, thinkingOptionId, featureValues }: SelectionFields): ProviderPreferenceUpdates {
  return {
    model: modelId || undefined,
    thinkingByModel: modelId && thinkingOptionId ? { [modelId]: thinkingOptionId } : undefined,
    featureValues: FeatureValuesSchema.safeParse(featureValues).data,
  };
}

/** Remembers what an agent that runs was switched to. A mode that is left out stays, an empty one is forgotten. */
export function mergeCreateAgentSelectionPreferences(selection: SelectionFields): FormPreferences {
  const { preferences, provider, modelId, modeId, thinkingOptionId } = selection;
  if (!provider) return preferences;
  const trimmed = { ...selection, modelId: modelId?.trim(), thinkingOptionId: thinkingOptionId?.trim() };
  const mode = modeId === undefined ? undefined : modeId.trim() || null;
  return mergeProviderPreferences({ preferences, provider, updates: { ...describeSelection(trimmed), mode } });
}

/** Remembers a profile that was put into the form for a new agent. */
export function applyAgentProfilePreferences({
  previousProvider,
  previousProviderModeIds,
  ...selection
}: SelectionFields & {
  previousProvider?: string | null;
  /** The modes that it offers now. */
  previousProviderModeIds: readonly string[];
}): FormPreferences {
  const { preferences, provider, modeId } = selection;
  const oldMode = getProviderPreferences(preferences, previousProvider)?.mode;
  const isModeGone = previousProvider && oldMode && !previousProviderModeIds.includes(oldMode);
  return mergeProviderPreferences({
    preferences: isModeGone
      ? mergeProviderPreferences({ preferences, provider: previousProvider, updates: { mode: null } })
      : preferences,
    provider,
    updates: { ...describeSelection(selection), mode: modeId || null },
  });
}
