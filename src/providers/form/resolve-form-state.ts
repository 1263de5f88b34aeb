import { findModelByReference } from "../definitions/find-model";
import { getProviderPreferences, type FormPreferences } from "./form-preferences";
import {
  normalizeSelectedModelId,
  resolveDefaultModelId,
  resolvePreferredModeId,
  resolvePreferredThinkingOptionId,
  resolveThinkingOptionId,
  type Models,
} from "./model-choice";
import type { ProviderDefinitionMap } from "./provider-definition-maps";

/** What a new agent will run on. Empty: nothing is chosen. */
export interface AgentFormValues {
  provider: string | null;
  modeId: string;
  model: string;
  thinkingOptionId: string;
}

/** What the person has chosen since the form last filled itself. */
export type AgentFormUserModified = Readonly<Record<keyof AgentFormValues, boolean>>;

export const INITIAL_USER_MODIFIED: AgentFormUserModified = {
  provider: false,
  modeId: false,
  model: false,
  thinkingOptionId: false,
};

/** With what the form was opened. */
export type AgentFormInitialValues = Partial<Record<keyof AgentFormValues, string>>;

function resolveModelId(initial: string | undefined, remembered: string | undefined, models: Models): string {
  const wanted = normalizeSelectedModelId(initial) || normalizeSelectedModelId(remembered);
  const known = findModelByReference(models, wanted)?.id;
  if (wanted === "default" && models?.length) return known ?? resolveDefaultModelId(models);
  return known ?? wanted;
}

/**
 * Fills in what the person has not chosen: with what the form was opened with, else what was chosen last, else the
 * provider's defaults. A model comes from the first two only.
 */
export function resolveFormState(
  initialValues: AgentFormInitialValues | undefined,
  preferences: FormPreferences,
  availableModels: Models,
  userModified: AgentFormUserModified,
  form: AgentFormValues,
  providerDefinitionMap: ProviderDefinitionMap,
): AgentFormValues {
  const provider = userModified.provider
    ? form.provider
    : (initialValues?.provider ?? preferences.provider ?? form.provider);
  const providerPrefs = getProviderPreferences(preferences, provider);

  const resolveModeId = () =>
    resolvePreferredModeId({
      initialModeId: initialValues?.modeId,
      preferredModeId: providerPrefs?.mode,
      providerDef: providerDefinitionMap.get(provider ?? ""),
    });
  const modeId = userModified.modeId ? form.modeId : provider ? resolveModeId() : "";

  const resolveModel = () => resolveModelId(initialValues?.model, providerPrefs?.model, availableModels);
  const model = userModified.model ? form.model : provider ? resolveModel() : "";
  if (!provider) return { provider, modeId, model, thinkingOptionId: "" };

  const wanted = userModified.thinkingOptionId
    ? form.thinkingOptionId
    : normalizeSelectedModelId(initialValues?.thinkingOptionId) ||
      resolvePreferredThinkingOptionId({ availableModels, providerPrefs, modelId: model });
  const thinkingOptionId = availableModels
    ? resolveThinkingOptionId({ availableModels, modelId: model, requestedThinkingOptionId: wanted })
    : wanted;
  return { provider, modeId, model, thinkingOptionId };
}

/** The same, with the models of the provider that it leads to. */
export function resolveFormStateFromProviderModels(
  initialValues: AgentFormInitialValues | undefined,
  preferences: FormPreferences,
  providerModelsByProvider: ReadonlyMap<string, Models>,
  userModified: AgentFormUserModified,
  form: AgentFormValues,
  providerDefinitionMap: ProviderDefinitionMap,
): AgentFormValues {
  const resolveWith = (models: Models) =>
    resolveFormState(initialValues, preferences, models, userModified, form, providerDefinitionMap);
  const { provider } = resolveWith(null);
  return resolveWith(providerModelsByProvider.get(provider ?? ""));
}
