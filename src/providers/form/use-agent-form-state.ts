/*
 * Holds what a new agent will run on, fills in what the person has not chosen, and remembers what
 * they do choose. The host's snapshot is turned into offers, which go with the stored preferences
 * through a layout effect into the reducer; the reducer's form and the offers together then give
 * the options, the shown mode and the loading state. A setter dispatches first and writes the
 * preference in the background, so the form does not wait for the device. Writes pass through one
 * optimistic record, from which the next choice reads.
 */
import { useEffect, useLayoutEffect, useMemo, useReducer, useState } from "react";
import { firstOfEach } from "@/base/first-of-each";
import type { AgentModeDefinition, AgentModelDefinition, AgentSelectOption } from "@/protocol/provider-records";
import { useStableEvent } from "@/ui/use-stable-event";
import type { ProviderDefinition } from "../definitions/provider-definitions";
import type { ProviderSelectorProvider } from "../models/provider-rows";
import type { MaterializedAgentProfile } from "../profiles/materialized-profile";
import { useProvidersSnapshot } from "../snapshot/use-providers-snapshot";
import { INITIAL_AGENT_FORM_STATE, resolveAgentForm, type AgentFormAction } from "./agent-form-reducer";
import {
  applyAgentProfilePreferences,
  getProviderPreferences,
  mergeProviderPreferences,
  type ProviderPreferenceUpdates,
} from "./form-preferences";
import type { FormPreferencesUpdate } from "./form-preferences-store";
import {
  normalizeSelectedModelId,
  resolveDefaultModel,
  resolveDefaultModelId,
  resolveEffectiveModel,
  resolvePreferredModeId,
  type Models,
} from "./model-choice";
import { OptimisticFormPreferences } from "./optimistic-form-preferences";
import { describeProviderOffers } from "./provider-offers";
import type { AgentFormInitialValues } from "./resolve-form-state";
import { useFormPreferences } from "./use-form-preferences";

export interface AgentFormOptions {
  serverId: string | null;
  /**
   * Compared by identity in the effect that fills the form: a new object with the same values
   * dispatches again.
   */
  initialValues?: AgentFormInitialValues;
  /** Of the new agent; empty for the host's home. */
  workingDir: string;
  isVisible?: boolean;
  isCreateFlow?: boolean;
}

/** What a new agent will run on, and all that can be chosen for it. */
export interface AgentFormState {
  selectedServerId: string | null;
  selectedProvider: string | null;
  /**
   * May be the provider's default while the form itself holds no mode.
   */
  selectedMode: string;
  selectedModel: string;
  selectedThinkingOptionId: string;
  setProviderAndModelFromUser: (provider: string, modelId: string) => void;
  /** False: the profile's provider can't be used now, and nothing has changed. */
  applyProfileFromUser: (profile: MaterializedAgentProfile) => boolean;
  setModeFromUser: (modeId: string) => void;
  setModelFromUser: (modelId: string) => void;
  setThinkingOptionFromUser: (thinkingOptionId: string) => void;
  workingDir: string;
  providerDefinitions: readonly ProviderDefinition[];
  modeOptions: readonly AgentModeDefinition[];
  /**
   * Empty also while the list is not known.
   */
  availableModels: readonly AgentModelDefinition[];
  modelSelectorProviders: readonly ProviderSelectorProvider[];
  /** It is not known yet what the agent will run on. */
  isAllModelsLoading: boolean;
  /**
   * Carries the same value as `isAllModelsLoading`.
   */
  isModelLoading: boolean;
  isProviderModelsRefreshing: boolean;
  availableThinkingOptions: readonly AgentSelectOption[];
  /** Of one provider, or of all. */
  refreshProviderModels: (provider?: string) => void;
  refetchProviderModelsIfStale: () => void;
  /** Remembers the choice as a whole. Never fails: a full device is no reason not to make the agent. */
  persistFormPreferences: () => Promise<void>;
}

/**
 * Shared, so that a fallback list is the same array in each render and does not look like a
 * change.
 */
const noModes: readonly AgentModeDefinition[] = [];
const noModels: readonly AgentModelDefinition[] = [];
const noOptions: readonly AgentSelectOption[] = [];

const warn = (what: string) => (error: unknown) => console.warn(`[useAgentFormState] persist ${what} failed`, error);

/** An empty choice is left out: it does not forget what was remembered. */
const chosen = (id: string) => id || undefined;

/** Remembers each choice; until it is written, the next one builds on it all the same. */
function useChoices() {
  const { preferences, isLoading, updatePreferences } = useFormPreferences();
  // Made once for the life of the component. Later preferences reach it through `reconcile`, which
  // ignores them while a write is pending.
  const [optimistic] = useState(() => new OptimisticFormPreferences(preferences));
  useEffect(() => optimistic.reconcile(preferences), [optimistic, preferences]);
  const remember = async (update: FormPreferencesUpdate): Promise<void> => {
    // Begun before the first await, so `optimistic.current()` holds the update as soon as
    // `remember` has been called. If a second choice begins meanwhile, committing the first
    // replaces the base and the second is applied on top of it.
    const id = optimistic.begin(update);
    try {
      optimistic.commit(id, await updatePreferences(update));
    } catch (error) {
      // Takes back this update only; others still pending stay. The error goes on to the caller,
      // who has to catch it.
      optimistic.reject(id);
      throw error;
    }
  };
  return { preferences, isLoading, optimistic, remember };
}

export function useAgentFormState({
  serverId,
  initialValues,
  workingDir,
  isVisible = true,
  isCreateFlow = true,
}: AgentFormOptions): AgentFormState {
  const { preferences, isLoading: isPreferencesLoading, optimistic, remember } = useChoices();
  const snapshot = useProvidersSnapshot(serverId, { cwd: workingDir, enabled: isVisible });
  const { entries, error, isLoading: isSnapshotLoading, isRefreshing, refresh, refetchIfStale } = snapshot;
  // The maps in here are dependencies of the layout effect below. Built anew in each render, they
  // would make it dispatch after each one.
  const offers = useMemo(() => describeProviderOffers(entries), [entries]);
  const { definitionMap, selectableProviderMap, allowedProviderMap, providerModelsByProvider } = offers;

  const [state, dispatch] = useReducer(resolveAgentForm, INITIAL_AGENT_FORM_STATE);
  const { form, resolution } = state;
  // An empty list counts as a snapshot too; only undefined means that none has come.
  const hasSnapshot = entries !== undefined;
  // Before the paint, so that an empty form is never seen.
  useLayoutEffect(
    () =>
      dispatch({
        type: "INPUTS_CHANGED",
        serverId,
        isVisible,
        isCreateFlow,
        isPreferencesLoading,
        hasSnapshot,
        initialValues,
        preferences,
        providerModelsByProvider,
        allowedProviderMap,
      }),
    [
      serverId,
      isVisible,
      isCreateFlow,
      isPreferencesLoading,
      hasSnapshot,
      initialValues,
      preferences,
      providerModelsByProvider,
      allowedProviderMap,
    ],
  );

  const provider = form.provider ?? "";
  const entry = offers.entries.get(provider);
  // Taken whatever the provider's status, so models stay on offer while the host looks at a
  // provider again. The reducer's input, `providerModelsByProvider`, has null for such a provider.
  const availableModels = offers.models.get(provider) ?? null;
  const modeOptions = useMemo(
    () => firstOfEach(entry?.modes ?? definitionMap.get(provider)?.modes ?? noModes, ({ id }) => id),
    [entry, definitionMap, provider],
  );
  const effectiveModel = resolveEffectiveModel(availableModels, form.model);
  // The form may have filled itself while the host was still looking at the provider, whose modes came later.
  const defaultMode = resolvePreferredModeId({ providerDef: allowedProviderMap.get(provider) });
  // A mode that the person has emptied stays empty. Only an untouched one falls back to the
  // default, which is worked out in each render and so follows modes that arrive late.
  const selectedMode = form.modeId || (state.userModified.modeId ? "" : defaultMode);
  // A host that cannot say what it offers leaves the form as it is.
  const isPending = resolution.status === "pending" && (hasSnapshot || error === null);
  // Any one of three is enough: the form is not settled, the snapshot is on its way, or the host
  // is still looking at the chosen provider.
  const isLoading = isPending || isSnapshotLoading || entry?.status === "loading";

  // The update is a function of the current record, not a finished record, so it can be applied
  // again on a newer base without undoing other choices.
  const rememberFor = (id: string, updates: ProviderPreferenceUpdates) =>
    remember((current) => mergeProviderPreferences({ preferences: current, provider: id, updates }));
  // An empty model id saves the list's default: with "big" and "small", of which "small" is the
  // default, "" is remembered as "small". If no list is known either, the model is left out.
  const rememberModel = (id: string, modelId: string, models: Models) => {
    const model = chosen(normalizeSelectedModelId(modelId) || resolveDefaultModelId(models));
    rememberFor(id, { model }).catch(warn("model preference"));
  };
  // An undefined `providerDef` means that the provider can't be chosen now; callers must check it
  // before they dispatch. The preferences come from the optimistic record, so they include choices
  // that are not written yet.
  const describeOffer = (id: string) => ({
    provider: id,
    providerDef: selectableProviderMap.get(id),
    providerModels: offers.models.get(id) ?? null,
    providerPrefs: getProviderPreferences(optimistic.current(), id),
  });

  const setProviderAndModelFromUser = useStableEvent((id: string, modelId: string) => {
    const offer = describeOffer(id);
    if (!offer.providerDef) return;
    dispatch({ type: "SET_PROVIDER_AND_MODEL_FROM_USER", modelId, ...offer });
    rememberModel(id, modelId, offer.providerModels);
  });

  const applyProfileFromUser = useStableEvent((profile: MaterializedAgentProfile): boolean => {
    const offer = describeOffer(profile.provider);
    if (!offer.providerDef) return false;
    const { modelId, modeId, thinkingOptionId, featureValues } = profile;
    const action: AgentFormAction = {
      type: "APPLY_PROFILE_FROM_USER",
      modelId,
      modeId,
      thinkingOptionId,
      ...offer,
    };
    // A dispatch gives no result back, so the reducer is run here as well to learn what the
    // profile resolves to. That is what gets saved: a profile's mode "gone" is remembered as "ask"
    // if the form settles on "ask". The reducer must stay pure, or the two runs could differ.
    const { form: next } = resolveAgentForm(state, action);
    dispatch(action);
    // A provider that can't be used now lists no modes, nor does one of another host. The remembered mode is not gone
    // for that, so no previous provider is named then: its mode would be forgotten.
    const oldModes = entry?.modes;
    // Without a list of modes `previousProvider` is undefined. An empty list is still a list and
    // does name the provider.
    remember((current) =>
      applyAgentProfilePreferences({
        preferences: current,
        previousProvider: oldModes && form.provider,
        previousProviderModeIds: oldModes?.map(({ id }) => id) ?? [],
        provider: profile.provider,
        modelId: next.model,
        modeId: next.modeId,
        thinkingOptionId: next.thinkingOptionId,
        featureValues,
      }),
    ).catch(warn("profile preference"));
    // Tells that the form has taken the profile, not that it is written: a failed write only
    // warns.
    return true;
  });

  const setModeFromUser = useStableEvent((modeId: string) => {
    dispatch({ type: "SET_MODE_FROM_USER", modeId });
    // An empty mode changes the form but leaves the remembered mode alone.
    if (provider) rememberFor(provider, { mode: chosen(modeId) }).catch(warn("mode preference"));
  });

  const setModelFromUser = useStableEvent((modelId: string) => {
    // Read before this choice is remembered, and from the optimistic record, so that a thinking
    // option chosen a moment ago is already in it.
    const providerPrefs = getProviderPreferences(optimistic.current(), provider);
    dispatch({ type: "SET_MODEL_FROM_USER", modelId, availableModels, providerPrefs });
    if (provider) rememberModel(provider, modelId, availableModels);
  });

  const setThinkingOptionFromUser = useStableEvent((thinkingOptionId: string) => {
    dispatch({ type: "SET_THINKING_OPTION_FROM_USER", thinkingOptionId });
    // Thinking options are remembered by model, so without a chosen model there is no key to save
    // under. The form has taken the option all the same.
    if (!provider || !form.model) return;
    const thinkingByModel = { [form.model]: thinkingOptionId };
    rememberFor(provider, { thinkingByModel }).catch(warn("thinking preference"));
  });

  const persistFormPreferences = useStableEvent(async () => {
    if (!provider) return;
    // Saves the list's own id where the form holds another id of the same model, and the form's id
    // where the list does not know it.
    const model = effectiveModel?.id ?? form.model;
    const { thinkingOptionId } = form;
    const thinkingByModel = model && thinkingOptionId ? { [model]: thinkingOptionId } : undefined;
    // Takes the shown mode and not `form.modeId`, so a default that was never picked by hand is
    // remembered too.
    const choice = { model: chosen(model), mode: chosen(selectedMode), thinkingByModel };
    await rememberFor(provider, choice).catch(warn("preferences"));
  });

  const refreshProviderModels = useStableEvent((id?: string) => {
    // A missing id asks for all providers, a given one for a list of just that one. Nothing is
    // returned to wait for, so a failure has to be caught here.
    refresh(id === undefined ? undefined : [id]).catch((reason: unknown) =>
      console.warn("[useAgentFormState] refreshing the models failed", reason),
    );
  });
  const refetchProviderModelsIfStale = useStableEvent(() => refetchIfStale(form.provider));

  return {
    selectedServerId: serverId,
    selectedProvider: form.provider,
    selectedMode,
    selectedModel: form.model,
    selectedThinkingOptionId: form.thinkingOptionId,
    setProviderAndModelFromUser,
    applyProfileFromUser,
    setModeFromUser,
    setModelFromUser,
    setThinkingOptionFromUser,
    workingDir,
    providerDefinitions: offers.providerDefinitions,
    modeOptions,
    availableModels: availableModels ?? noModels,
    modelSelectorProviders: offers.modelSelectorProviders,
    isAllModelsLoading: isLoading,
    isModelLoading: isLoading,
    isProviderModelsRefreshing: isRefreshing,
    // Without a chosen model, these are the options of the provider's default one.
    availableThinkingOptions: (effectiveModel ?? resolveDefaultModel(availableModels))?.thinkingOptions ?? noOptions,
    refreshProviderModels,
    refetchProviderModelsIfStale,
    persistFormPreferences,
  };
}
