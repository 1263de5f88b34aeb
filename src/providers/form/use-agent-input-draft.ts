import { useStableValue } from "@/ui/use-stable-value";
import {
  buildDraftCommandConfig,
  resolveEffectiveComposerModelId,
  resolveEffectiveComposerThinkingOptionId,
} from "../models/composer-selection";
import type { MaterializedAgentProfile } from "../profiles/materialized-profile";
import { buildDraftAgentControls } from "./draft-agent-controls-bundle";
import type { FeatureValues } from "./form-preferences";
import type { AgentFormInitialValues } from "./resolve-form-state";
import { useAgentFormState } from "./use-agent-form-state";
import { useDraftAgentFeatures } from "./use-draft-agent-features";
import { useInputDraft } from "./use-input-draft";

/** A key, or how it follows from the host that the agent will run on. */
type DraftKey = string | ((choice: { selectedServerId: string | null }) => string);

export function resolveDraftKey({
  draftKey,
  selectedServerId,
}: {
  draftKey: DraftKey;
  selectedServerId: string | null;
}): string {
  return typeof draftKey === "function" ? draftKey({ selectedServerId }) : draftKey;
}

interface ComposerOptions {
  initialServerId?: string | null;
  initialValues?: AgentFormInitialValues;
  initialFeatureValues?: FeatureValues;
  /** While the draft is out of sight, nothing is chosen by itself. */
  isVisible?: boolean;
  lockedWorkingDir?: string;
}

/** What an agent that does not exist yet will run on. */
function useDraftComposerState(composer: ComposerOptions) {
  const { initialServerId = null, initialFeatureValues, isVisible = false } = composer;
  const workingDir = composer.lockedWorkingDir?.trim() ?? "";
  const initialValues = useStableValue(composer.initialValues);
  const formState = useAgentFormState({ serverId: initialServerId, initialValues, workingDir, isVisible });
  const { selectedProvider: provider, selectedMode: modeId, availableModels, modeOptions } = formState;

  const choice = {
    modelId: formState.selectedModel,
    thinkingOptionId: formState.selectedThinkingOptionId,
    availableModels,
  };
  const effectiveModelId = resolveEffectiveComposerModelId(choice);
  const effectiveThinkingOptionId = resolveEffectiveComposerThinkingOptionId(choice, effectiveModelId);
  const { features, featureValues, setFeatureValue, applyProfileFeatureValues } = useDraftAgentFeatures({
    serverId: initialServerId,
    provider,
    cwd: workingDir,
    modeId,
    modelId: effectiveModelId,
    thinkingOptionId: effectiveThinkingOptionId,
    initialFeatureValues,
  });
  // As a whole or not at all: switches of a profile that was refused may let an agent do more than anyone asked for.
  const { applyProfileFromUser } = formState;
  const onApplyAgentProfile = (profile: MaterializedAgentProfile) => {
    if (applyProfileFromUser(profile)) applyProfileFeatureValues(profile.provider, profile.featureValues);
  };
  return {
    ...formState,
    effectiveModelId,
    effectiveThinkingOptionId,
    featureValues,
    agentControls: buildDraftAgentControls({
      formState,
      features,
      onSetFeature: setFeatureValue,
      onApplyAgentProfile,
    }),
    commandDraftConfig: buildDraftCommandConfig({
      selection: { provider: provider ?? "", modeId, modeOptions },
      cwd: workingDir,
      effectiveModelId,
      effectiveThinkingOptionId,
      featureValues,
    }),
  };
}

export type DraftComposerState = ReturnType<typeof useDraftComposerState>;

/**
 * What a composer holds that makes an agent: the message, and what the agent will run on. For one that exists already,
 * `useInputDraft` does.
 */
export function useAgentInputDraft({ draftKey, composer }: { draftKey: DraftKey; composer: ComposerOptions }) {
  const composerState = useDraftComposerState(composer);
  const { selectedServerId } = composerState;
  const input = useInputDraft(resolveDraftKey({ draftKey, selectedServerId }));
  return { ...input, composerState };
}
