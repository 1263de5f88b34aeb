/*
 * Gathers what the form knows of an agent that does not exist yet into one flat object for its
 * controls. Values and their setters are picked from the form state by name, and the caller's own
 * choices are laid over them. It keeps no state and calls none of the callbacks, so both sides see
 * the same references.
 */
import type { AgentFeature } from "@/protocol/agent-records";
import type { MaterializedAgentProfile } from "../profiles/materialized-profile";
import type { AgentFormState } from "./use-agent-form-state";

/**
 * Each field except `formState` goes into the result under its own name, so one added here widens
 * the bundle as well.
 */
interface DraftChoices {
  formState: AgentFormState;
  features: AgentFeature[];
  onSetFeature: (featureId: string, value: boolean | string) => void;
  onApplyAgentProfile: (profile: MaterializedAgentProfile) => void;
  /** A list has closed: the field may have the focus again. */
  onDropdownClose?: () => void;
}

/** What the controls below a composer show and change of an agent that does not exist yet. */
export function buildDraftAgentControls({ formState, ...choices }: DraftChoices) {
  // `choices` is spread last: a field of the same name there would replace the one from the form.
  return {
    providerDefinitions: formState.providerDefinitions,
    selectedProvider: formState.selectedProvider,
    modeOptions: formState.modeOptions,
    selectedMode: formState.selectedMode,
    onSelectMode: formState.setModeFromUser,
    models: formState.availableModels,
    selectedModel: formState.selectedModel,
    onSelectModel: formState.setModelFromUser,
    modelSelectorProviders: formState.modelSelectorProviders,
    isAllModelsLoading: formState.isAllModelsLoading,
    onSelectProviderAndModel: formState.setProviderAndModelFromUser,
    thinkingOptions: formState.availableThinkingOptions,
    selectedThinkingOptionId: formState.selectedThinkingOptionId,
    onSelectThinkingOption: formState.setThinkingOptionFromUser,
    onModelSelectorOpen: formState.refetchProviderModelsIfStale,
    onRetryModelProvider: formState.refreshProviderModels,
    isRetryingModelProvider: formState.isProviderModelsRefreshing,
    modelSelectorServerId: formState.selectedServerId,
    ...choices,
  };
}

export type DraftAgentControlsBundle = ReturnType<typeof buildDraftAgentControls>;
