import { ownEntry } from "@/base/own-entry";
import type { AgentModelDefinition } from "@/protocol/provider-records";
import { findModelByReference } from "../definitions/find-model";
import type { ProviderDefinition } from "../definitions/provider-definitions";
import type { ProviderPreferences } from "./form-preferences";

/** Null, or nothing, while the list is not known. An empty list is known. */
export type Models = readonly AgentModelDefinition[] | null | undefined;

/** Also for the ids of modes. */
export function normalizeSelectedModelId(value: unknown): string {
  return typeof value === "string" ? value.trim() : "";
}

export function resolveDefaultModel(models: Models): AgentModelDefinition | null {
  return models?.find(({ isDefault }) => isDefault) ?? models?.[0] ?? null;
}

export function resolveDefaultModelId(models: Models): string {
  return resolveDefaultModel(models)?.id ?? "";
}

/** Of a model that goes by several ids, the one. Empty for what the list does not hold. */
export function resolveCanonicalModelId(models: Models, reference: unknown): string {
  const id = normalizeSelectedModelId(reference);
  return models ? (findModelByReference(models, id)?.id ?? "") : id;
}

export function resolveEffectiveModel(models: Models, reference: unknown): AgentModelDefinition | null {
  return findModelByReference(models, normalizeSelectedModelId(reference));
}

/** The thinking option that was last chosen for a model, under whichever of its ids. */
export function resolvePreferredThinkingOptionId({
  availableModels,
  providerPrefs,
  modelId,
}: {
  availableModels: Models;
  providerPrefs: ProviderPreferences | undefined;
  modelId: string;
}): string {
  const model = resolveEffectiveModel(availableModels, modelId);
  const ids = model ? [model.id, ...(model.aliases ?? [])] : [modelId];
  const remembered = ids.map((id) => normalizeSelectedModelId(ownEntry(providerPrefs?.thinkingByModel, id)));
  return remembered.find(Boolean) ?? "";
}

/** The wanted thinking option if the model offers it, and else its default. Empty for a model that offers none. */
export function resolveThinkingOptionId({
  availableModels,
  modelId,
  requestedThinkingOptionId,
}: {
  availableModels: Models;
  modelId: string;
  requestedThinkingOptionId: string;
}): string {
  const model = resolveEffectiveModel(availableModels, modelId);
  const [first, ...others] = model?.thinkingOptions ?? [];
  if (!model || !first) return "";
  const wanted = requestedThinkingOptionId.trim();
  if ([first, ...others].some(({ id }) => id === wanted)) return wanted;
  return model.defaultThinkingOptionId ?? first.id;
}

/** What was asked for or chosen before is not looked up: a host may know modes that it does not list. */
export function resolvePreferredModeId({
  initialModeId,
  preferredModeId,
  providerDef,
}: {
  initialModeId?: string;
  preferredModeId?: string;
  providerDef: ProviderDefinition | undefined;
}): string {
  const wanted = normalizeSelectedModelId(initialModeId) || normalizeSelectedModelId(preferredModeId);
  if (wanted) return wanted;
  const { defaultModeId, modes = [] } = providerDef ?? {};
  const isDefaultOffered = modes.length === 0 || modes.some(({ id }) => id === defaultModeId);
  return (isDefaultOffered && defaultModeId) || (modes[0]?.id ?? "");
}
