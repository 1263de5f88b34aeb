import { i18n, type TextKey } from "@/i18n/i18n";
import type { AgentModelDefinition, AgentSelectOption } from "@/protocol/provider-records";
import { findModelByReference } from "../definitions/find-model";
import { formatThinkingOptionLabel } from "./control-labels";

/** What an agent that runs is on. */
export interface AgentModelSelection {
  selectedModel: AgentModelDefinition | null;
  /** Also where no list holds it. */
  activeModelId: string | null;
  displayModel: string;
  thinkingOptions: readonly AgentSelectOption[] | null;
  selectedThinkingId: string | null;
  displayThinking: string;
}

export function normalizeModelId(value: unknown): string | null {
  return (typeof value === "string" && value.trim()) || null;
}

/**
 * What the agent reports counts more than what it was set to, as long as the provider lists it. A thinking option that
 * the model does not offer counts as the first one.
 */
export function resolveAgentModelSelection({
  models,
  runtimeModelId,
  configuredModelId,
  explicitThinkingOptionId,
}: {
  models: readonly AgentModelDefinition[] | null;
  runtimeModelId: string | null | undefined;
  configuredModelId: string | null | undefined;
  explicitThinkingOptionId: string | null | undefined;
}): AgentModelSelection {
  const runtimeId = normalizeModelId(runtimeModelId);
  const preferredId =
    findModelByReference(models, runtimeId)?.id ?? normalizeModelId(configuredModelId) ?? runtimeId ?? null;
  const selectedModel =
    findModelByReference(models, preferredId) ?? models?.find(({ isDefault }) => isDefault) ?? models?.[0] ?? null;

  const thinkingOptions = selectedModel?.thinkingOptions ?? null;
  const explicitId = explicitThinkingOptionId === "default" ? null : explicitThinkingOptionId;
  const thinkingId = explicitId || selectedModel?.defaultThinkingOptionId;
  const thinking = thinkingOptions?.find(({ id }) => id === thinkingId) ?? thinkingOptions?.[0];
  return {
    selectedModel,
    activeModelId: selectedModel?.id ?? preferredId,
    displayModel: selectedModel?.label ?? preferredId ?? i18n.t("agentControls.model.unknown"),
    thinkingOptions,
    selectedThinkingId: thinking?.id ?? null,
    displayThinking: thinking ? formatThinkingOptionLabel(thinking) : i18n.t("agentControls.thinking.unknown"),
  };
}

/** What an agent runs on that its provider doesn't list: it has no other name than its id. Null for any other. */
export function resolveUnlistedModelId(
  models: readonly AgentModelDefinition[] | null,
  runtimeModelId: string | null | undefined,
  configuredModelId: string | null | undefined,
): string | null {
  if (!models) return null; // Not known yet.
  const ids = [runtimeModelId, configuredModelId].flatMap((id) => normalizeModelId(id) ?? []);
  return ids.some((id) => findModelByReference(models, id)) ? null : (ids[0] ?? null);
}

const hints = {
  thinking: "agentControls.hints.thinking",
  model: "agentControls.hints.model",
  mode: "agentControls.hints.mode",
} as const satisfies Record<string, TextKey>;

/** The hint for a pointer that rests on a control. */
export function getAgentControlHintKey<Kind extends keyof typeof hints>(kind: Kind): (typeof hints)[Kind] {
  return hints[kind];
}
