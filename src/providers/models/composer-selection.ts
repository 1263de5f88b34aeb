import type { DraftCommandConfig } from "@/protocol/provider-messages";
import type { AgentModeDefinition, AgentModelDefinition } from "@/protocol/provider-records";

/** What is chosen for an agent that does not exist yet. Empty: nothing. */
export interface ComposerSelection {
  provider: string;
  modelId: string;
  modeId: string;
  thinkingOptionId: string;
  /** Of the provider. */
  availableModels: readonly AgentModelDefinition[];
  modeOptions: readonly AgentModeDefinition[];
}

/** The model that the agent gets: the provider's default where none was chosen. */
export function resolveEffectiveComposerModelId({
  modelId,
  availableModels,
}: Pick<ComposerSelection, "modelId" | "availableModels">): string {
  const model = availableModels.find(({ isDefault }) => isDefault) ?? availableModels[0];
  return modelId.trim() || (model?.id ?? "");
}

export function resolveEffectiveComposerThinkingOptionId(
  { thinkingOptionId, availableModels }: Pick<ComposerSelection, "thinkingOptionId" | "availableModels">,
  effectiveModelId: string,
): string {
  const model = availableModels.find(({ id }) => id === effectiveModelId);
  return thinkingOptionId.trim() || (model?.defaultThinkingOptionId ?? "");
}

/** What a host needs to know to tell which commands the agent would offer. */
export function buildDraftCommandConfig({
  selection,
  cwd,
  effectiveModelId,
  effectiveThinkingOptionId,
  featureValues,
}: {
  selection: Pick<ComposerSelection, "provider" | "modeId" | "modeOptions">;
  cwd: string;
  effectiveModelId: string;
  effectiveThinkingOptionId: string;
  featureValues?: DraftCommandConfig["featureValues"];
}): DraftCommandConfig | undefined {
  const { provider, modeId, modeOptions } = selection;
  if (!provider || !cwd.trim()) return undefined;
  return {
    provider,
    cwd: cwd.trim(),
    ...(modeOptions.length > 0 && modeId && { modeId }),
    ...(effectiveModelId && { model: effectiveModelId }),
    ...(effectiveThinkingOptionId && { thinkingOptionId: effectiveThinkingOptionId }),
    ...(featureValues && { featureValues }),
  };
}
