import { i18n } from "@/i18n/i18n";
import type { AgentSessionConfig } from "@/protocol/agent-session-config";
import type { DraftComposerState } from "@/providers/form/use-agent-input-draft";
import { resolveSubmissionReadiness } from "@/providers/models/submission-readiness";

/** What of the form decides how an agent is made. */
export type DraftAgentChoice = Pick<
  DraftComposerState,
  | "selectedProvider"
  | "providerDefinitions"
  | "modeOptions"
  | "selectedMode"
  | "availableModels"
  | "isModelLoading"
  | "effectiveModelId"
  | "effectiveThinkingOptionId"
  | "featureValues"
>;

/** A mode that is on offer: the chosen one, or the first. Empty where there are none. */
export function reconcileSelectedMode(offered: readonly { id: string }[], selected: string): string {
  return offered.some(({ id }) => id === selected) ? selected : (offered[0]?.id ?? "");
}

/**
 * Whether this host has the chosen provider, which may have been remembered from another host. Until the host has
 * named its providers, the choice is taken to be valid.
 */
function isOffered({ providerDefinitions, selectedProvider }: DraftAgentChoice): boolean {
  return providerDefinitions.length === 0 || providerDefinitions.some(({ id }) => id === selectedProvider);
}

/** Until the host has told its modes, the chosen one stands: without it the agent may do more than it was meant to. */
function chooseMode({ modeOptions, selectedMode, providerDefinitions, isModelLoading }: DraftAgentChoice): string {
  const areModesKnown = modeOptions.length > 0 || (providerDefinitions.length > 0 && !isModelLoading);
  return areModesKnown ? reconcileSelectedMode(modeOptions, selectedMode) : selectedMode;
}

/** What was not chosen is left to the host. */
export function buildWorkspaceDraftAgentConfig(choice: DraftAgentChoice, cwd: string): AgentSessionConfig {
  const { selectedProvider, effectiveModelId: model, effectiveThinkingOptionId, featureValues } = choice;
  if (!selectedProvider || !isOffered(choice)) throw new Error(i18n.t("workspaceSetup.errors.selectModel"));
  const modeId = chooseMode(choice);
  return {
    provider: selectedProvider,
    cwd,
    ...(modeId && { modeId }),
    ...(model && { model }),
    ...(effectiveThinkingOptionId && { thinkingOptionId: effectiveThinkingOptionId }),
    ...(featureValues && { featureValues }),
  };
}

/** Why an agent cannot be made now, in words; null when it can. */
export function validateDraftSubmission({
  text,
  hasAttachments,
  choice,
  cwd,
  isConnected,
}: {
  text: string;
  hasAttachments: boolean;
  choice: DraftAgentChoice;
  cwd: string;
  isConnected: boolean;
}): string | null {
  const readiness = resolveSubmissionReadiness({
    text,
    allowsEmptyAutoSubmit: hasAttachments,
    providerCount: choice.providerDefinitions.length,
    selection: {
      provider: isOffered(choice) ? choice.selectedProvider : null,
      modelId: choice.effectiveModelId,
      availableModels: choice.availableModels,
      isModelLoading: choice.isModelLoading,
    },
    workspaceDirectory: cwd,
    hasClient: isConnected,
  });
  return readiness.ok ? null : readiness.reason;
}
