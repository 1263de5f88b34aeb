/*
 * Fills ControlledAgentControls for an agent that has not been created yet. Values and callbacks
 * come from the draft's bundle, and a choice goes straight back through them. Profiles are added
 * from two hooks, and their editor is rendered beside the controls. Where no thinking option is
 * chosen, the model's default is shown as selected, without being written to the draft.
 */
import type { DraftAgentControlsBundle } from "../form/draft-agent-controls-bundle";
import { resolveDefaultModel, resolveEffectiveModel } from "../form/model-choice";
import { useAgentProfilePicker } from "../profiles/use-agent-profile-picker";
import { ControlledAgentControls } from "./controlled-agent-controls";
import { useProfileActions } from "./use-profile-actions";

interface Props extends DraftAgentControlsBundle {
  /** The agent is being made. */
  disabled?: boolean;
  /**
   * Left undefined, the window decides.
   */
  isCompactLayout?: boolean;
}

/** What an agent will run with that does not exist yet. */
export function DraftAgentControls(props: Props) {
  const { disabled = false, selectedProvider, models, thinkingOptions, modeOptions, modelSelectorServerId } = props;
  // Applying a profile here changes the draft through onApplyAgentProfile.
  const profiles = useAgentProfilePicker({
    serverId: modelSelectorServerId,
    availableProviders: props.modelSelectorProviders.map(({ id }) => id),
    target: { kind: "draft", controls: { applyProfile: props.onApplyAgentProfile } },
  });
  // The editor is an element to render, so it is taken out before the remaining actions are spread
  // into the model's props.
  const { editor, ...profileActions } = useProfileActions(modelSelectorServerId, profiles !== null);

  // What the agent gets when nothing is chosen.
  const model = resolveEffectiveModel(models, props.selectedModel) ?? resolveDefaultModel(models);
  // Looked up among the options offered, so a default that is not in the list shows as null and
  // not as an unknown id. For example, with nothing chosen and a default of "high", "high" is
  // shown if it is offered.
  const defaultThinking = thinkingOptions.find(({ id }) => id === model?.defaultThinkingOptionId);
  return (
    <>
      {editor}
      <ControlledAgentControls
        model={{
          providers: props.modelSelectorProviders,
          selectedProvider: selectedProvider ?? "",
          selectedModel: props.selectedModel,
          onSelect: props.onSelectProviderAndModel,
          isLoading: props.isAllModelsLoading,
          serverId: modelSelectorServerId,
          disabled,
          profiles,
          onApplyProfile: profiles?.applyProfile,
          ...profileActions,
          onOpen: props.onModelSelectorOpen,
          onRetryProvider: props.onRetryModelProvider,
          isRetryingProvider: props.isRetryingModelProvider,
        }}
        canSwitchProvider
        thinking={{
          options: thinkingOptions,
          selectedId: props.selectedThinkingOptionId || (defaultThinking?.id ?? null),
          onSelect: props.onSelectThinkingOption,
        }}
        mode={
          selectedProvider && modeOptions.length > 0
            ? {
                provider: selectedProvider,
                providerDefinitions: props.providerDefinitions,
                modeOptions,
                selectedModeId: props.selectedMode,
                onSelectMode: props.onSelectMode,
                disabled,
              }
            : null
        }
        features={{ features: props.features, onSetFeature: props.onSetFeature }}
        disabled={disabled}
        onDropdownClose={props.onDropdownClose}
        isCompactLayout={props.isCompactLayout}
      />
    </>
  );
}
