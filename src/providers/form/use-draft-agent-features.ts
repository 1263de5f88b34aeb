/*
 * Works out which switches an agent that is still being set up offers, and how they stand. The
 * listed features are combined with values from two sources: those chosen here, held in state
 * together with their provider, and those remembered in the preferences. A change by hand goes to
 * both, while a profile's values go into the local state alone.
 */
import { useMemo, useState } from "react";
import type { AgentFeature } from "@/protocol/agent-records";
import { useStableEvent } from "@/ui/use-stable-event";
import { applyFeatureValues, pruneFeatureValues, resolveFeatureValues } from "./feature-values";
import {
  FeatureValuesSchema,
  getProviderPreferences,
  mergeProviderPreferences,
  type FeatureValues,
} from "./form-preferences";
import { useProviderFeatures } from "./provider-features-query";
import { useFormPreferences } from "./use-form-preferences";

interface DraftAgent {
  serverId: string | null;
  provider: string | null;
  cwd: string;
  modeId: string;
  modelId: string;
  thinkingOptionId: string;
  /** For whichever provider comes first. */
  initialFeatureValues?: FeatureValues;
}

export interface DraftAgentFeatures {
  features: AgentFeature[];
  /** Nothing where there are none. */
  featureValues: FeatureValues | undefined;
  setFeatureValue: (featureId: string, value: boolean | string) => void;
  /** Takes the place of what was chosen. */
  applyProfileFeatureValues: (provider: string, values: unknown) => void;
}

/**
 * One object for all renders: a fresh literal would count as a change in the memos below each
 * time.
 */
const none: FeatureValues = {};
const noFeatures: AgentFeature[] = [];

/** The switches of an agent that does not exist yet. */
export function useDraftAgentFeatures(draft: DraftAgent): DraftAgentFeatures {
  const { serverId, provider, modeId, modelId, thinkingOptionId, initialFeatureValues = none } = draft;
  const cwd = draft.cwd.trim();
  const { preferences, updatePreferences } = useFormPreferences();

  // What is chosen belongs to one provider: another one may mean something else by the same name.
  const [chosen, setChosen] = useState({ provider, values: initialFeatureValues });
  // Setting state while rendering makes React render again at once, before the children. Values
  // that came before there was a provider pass to the first one: from null to "codex" they stay,
  // from "codex" to "claude" they give way to an empty set.
  if (chosen.provider !== provider) setChosen({ provider, values: chosen.provider ? none : chosen.values });

  const request = useMemo(() => {
    if (!provider || !cwd) return null;
    return {
      provider,
      cwd,
      ...(modeId && { modeId }),
      ...(modelId && { model: modelId }),
      ...(thinkingOptionId && { thinkingOptionId }),
    };
  }, [provider, cwd, modeId, modelId, thinkingOptionId]);
  const { data, isPlaceholderData } = useProviderFeatures(serverId, request);
  const listed = data ?? noFeatures;

  const remembered = getProviderPreferences(preferences, provider)?.featureValues ?? none;
  const featureValues = useMemo(
    () =>
      resolveFeatureValues({
        features: listed,
        persistedFeatureValues: remembered,
        // What stands in for an answer says nothing of what a profile has just brought along.
        localFeatureValues: data && !isPlaceholderData ? pruneFeatureValues(chosen.values, data) : chosen.values,
      }),
    [listed, remembered, chosen, data, isPlaceholderData],
  );
  const features = useMemo(() => applyFeatureValues(listed, featureValues), [listed, featureValues]);

  // The local state changes first, so the switch moves without waiting for the write, and a failed
  // write leaves it as chosen.
  const setFeatureValue = useStableEvent((featureId: string, value: boolean | string) => {
    setChosen((current) => ({ ...current, values: { ...current.values, [featureId]: value } }));
    if (!provider) return;
    const updates = { featureValues: { [featureId]: value } };
    updatePreferences((current) => mergeProviderPreferences({ preferences: current, provider, updates })).catch(
      (error: unknown) => console.warn("[useDraftAgentFeatures] persist feature preference failed", error),
    );
  });
  // The profile's provider is stored with its values, so they survive a switch to that provider
  // made in the same step: the comparison above then finds both equal. Values that don't fit the
  // schema count as none.
  const applyProfileFeatureValues = useStableEvent((profileProvider: string, values: unknown) =>
    setChosen({ provider: profileProvider, values: FeatureValuesSchema.safeParse(values).data ?? none }),
  );

  const hasValues = Object.keys(featureValues).length > 0;
  return {
    features,
    featureValues: hasValues ? featureValues : undefined,
    setFeatureValue,
    applyProfileFeatureValues,
  };
}
