/*
 * Holds the state of the form for a new agent and all changes to it. The form starts out pending
 * and fills itself from initial values, preferences and the host's offer once these are there;
 * after that only the user's choices move it, until other inputs or a reset make it pending again.
 * Choices are flagged by field, and the flags go into the resolving step, so that a choice made
 * while the form waits is not overwritten. Choosing a model or provider also works out the values
 * that depend on it.
 */
import type { ProviderDefinition } from "../definitions/provider-definitions";
import type { FormPreferences, ProviderPreferences } from "./form-preferences";
import {
  normalizeSelectedModelId,
  resolveCanonicalModelId,
  resolveDefaultModelId,
  resolvePreferredModeId,
  resolvePreferredThinkingOptionId,
  resolveThinkingOptionId,
  type Models,
} from "./model-choice";
import type { ProviderDefinitionMap } from "./provider-definition-maps";
import {
  INITIAL_USER_MODIFIED,
  resolveFormStateFromProviderModels,
  type AgentFormInitialValues,
  type AgentFormUserModified,
  type AgentFormValues,
} from "./resolve-form-state";

export interface AgentFormReducerState {
  readonly form: AgentFormValues;
  /**
   * The fields that the user has set since the form last became pending.
   */
  readonly userModified: AgentFormUserModified;
  /** "pending": the form fills itself as soon as it knows what is on offer, once. */
  readonly resolution: { readonly status: "pending" | "completed" };
  /** What the form filled itself for last. */
  readonly inputs?: {
    readonly serverId: string | null;
    readonly initialValues: AgentFormInitialValues | undefined;
    /**
     * Visible and in the create flow. It is part of the comparison, so showing a hidden form
     * counts as a new input.
     */
    readonly active: boolean;
  };
}

export const INITIAL_AGENT_FORM_STATE: AgentFormReducerState = {
  form: { provider: null, modeId: "", model: "", thinkingOptionId: "" },
  userModified: INITIAL_USER_MODIFIED,
  resolution: { status: "pending" },
};

/** What the form fills itself from. */
interface ResolutionSources {
  initialValues: AgentFormInitialValues | undefined;
  preferences: FormPreferences;
  /**
   * A null list is still loading, and ids are then taken unchecked; an empty one means that the
   * provider has no models.
   */
  providerModelsByProvider: ReadonlyMap<string, Models>;
  allowedProviderMap: ProviderDefinitionMap;
}

/** What is known of the provider that was chosen. */
interface ProviderOffer {
  provider: string;
  providerDef: ProviderDefinition | undefined;
  providerModels: Models;
  providerPrefs: ProviderPreferences | undefined;
}

export type AgentFormAction =
  | ({
      type: "INPUTS_CHANGED";
      serverId: string | null;
      isVisible: boolean;
      isCreateFlow: boolean;
      isPreferencesLoading: boolean;
      hasSnapshot: boolean;
    } & ResolutionSources)
  | { type: "REQUEST_RESOLUTION" }
  | ({ type: "COMPLETE_RESOLUTION" } & ResolutionSources)
  | ({ type: "SET_PROVIDER_AND_MODEL_FROM_USER"; modelId: string } & ProviderOffer)
  | ({
      type: "APPLY_PROFILE_FROM_USER";
      modelId: string;
      modeId: string;
      thinkingOptionId: string;
    } & ProviderOffer)
  | { type: "SET_MODE_FROM_USER"; modeId: string }
  | {
      type: "SET_MODEL_FROM_USER";
      modelId: string;
      availableModels: Models;
      providerPrefs: ProviderPreferences | undefined;
    }
  | { type: "SET_THINKING_OPTION_FROM_USER"; thinkingOptionId: string }
  | { type: "RESET" };

export function resolveAgentForm(state: AgentFormReducerState, action: AgentFormAction): AgentFormReducerState {
  switch (action.type) {
    case "INPUTS_CHANGED":
      return receiveInputs(state, action);
    case "REQUEST_RESOLUTION":
    case "RESET":
      // The form's values stay in place until the next completion replaces them. The recorded
      // inputs stay too, so the next INPUTS_CHANGED completes the form again even when nothing in
      // them differs.
      return { ...state, userModified: INITIAL_USER_MODIFIED, resolution: { status: "pending" } };
    case "COMPLETE_RESOLUTION":
      return completeResolution(state, action);
    case "SET_PROVIDER_AND_MODEL_FROM_USER":
      // Mode and thinking option may change along with these two but are not flagged, since the
      // user did not pick them.
      return choose(state, pickProviderAndModel(state.form, action), ["provider", "model"]);
    case "APPLY_PROFILE_FROM_USER":
      // All four are flagged, also those that the profile left empty and that were filled in from
      // preferences or defaults.
      return choose(state, pickProfile(action), ["provider", "modeId", "model", "thinkingOptionId"]);
    case "SET_MODE_FROM_USER":
      return choose(state, { modeId: action.modeId }, ["modeId"]);
    case "SET_MODEL_FROM_USER": {
      const { modelId, availableModels, providerPrefs } = action;
      // This action can't change the provider, hence the true: the current thinking option may
      // stay if the model does.
      return choose(state, pickModel(state.form, modelId, availableModels, providerPrefs, true), ["model"]);
    }
    case "SET_THINKING_OPTION_FROM_USER":
      return choose(state, { thinkingOptionId: action.thinkingOptionId }, ["thinkingOptionId"]);
    default:
      throw new Error("unreachable");
  }
}

/**
 * Merges the new values into the form and adds their flags to the earlier ones. The resolution
 * status is left alone, so a choice made while the form is pending does not stop it from filling
 * the other fields.
 */
function choose(
  state: AgentFormReducerState,
  values: Partial<AgentFormValues>,
  chosen: readonly (keyof AgentFormValues)[],
): AgentFormReducerState {
  const flags = Object.fromEntries(chosen.map((field) => [field, true]));
  return { ...state, form: { ...state.form, ...values }, userModified: { ...state.userModified, ...flags } };
}

/**
 * Both comparisons below go by this list. A form value that is missing here could change without
 * being noticed.
 */
const fields = ["provider", "modeId", "model", "thinkingOptionId"] as const;

export function hasFormStateChanged(a: AgentFormValues, b: AgentFormValues): boolean {
  return fields.some((field) => a[field] !== b[field]);
}

/** Callers make them afresh for each drawing. */
function sameInitialValues(a: AgentFormInitialValues = {}, b: AgentFormInitialValues = {}): boolean {
  // Compared by value, or each render would start the form over. No initial values equal an empty
  // object, as a missing field reads as undefined in both, but null and undefined differ.
  return fields.every((field) => a[field] === b[field]);
}

/** The form fills itself once for each host and set of initial values. What the host tells later does not move it. */
function receiveInputs(
  state: AgentFormReducerState,
  action: Extract<AgentFormAction, { type: "INPUTS_CHANGED" }>,
): AgentFormReducerState {
  const { serverId, initialValues, isVisible, isCreateFlow, isPreferencesLoading, hasSnapshot } = action;
  const active = isVisible && isCreateFlow;
  const { inputs } = state;
  // On the first call there are no inputs, so this is false and they get recorded.
  const isSame =
    inputs?.active === active && inputs.serverId === serverId && sameInitialValues(inputs.initialValues, initialValues);
  // New inputs are recorded even if the form can't be filled yet. Later calls with the same inputs
  // then keep the state, and with it the choices made while waiting.
  const next = isSame
    ? state
    : {
        ...resolveAgentForm(state, { type: "REQUEST_RESOLUTION" }),
        inputs: { serverId, initialValues, active },
      };
  // If something is still missing the form stays pending, and the next INPUTS_CHANGED tries again.
  return active && !isPreferencesLoading && serverId && hasSnapshot ? completeResolution(next, action) : next;
}

function completeResolution(state: AgentFormReducerState, sources: ResolutionSources): AgentFormReducerState {
  // This is what makes the form fill itself only once: later news from the host gets the same
  // state object back.
  if (state.resolution.status === "completed") return state;
  const { initialValues, preferences, providerModelsByProvider, allowedProviderMap } = sources;
  const { userModified, form } = state;
  const resolved = resolveFormStateFromProviderModels(
    initialValues,
    preferences,
    providerModelsByProvider,
    userModified,
    form,
    allowedProviderMap,
  );
  return {
    ...state,
    form: hasFormStateChanged(form, resolved) ? resolved : form,
    resolution: { status: "completed" },
  };
}

/** The model, and the thinking option that goes with it: the current one stays where the model does. */
function pickModel(
  form: AgentFormValues,
  modelId: string,
  models: Models,
  providerPrefs: ProviderPreferences | undefined,
  isSameProvider: boolean,
): Pick<AgentFormValues, "model" | "thinkingOptionId"> {
  // An alias becomes the model's id, and an empty id falls back to the provider's default model.
  // In the tests "large" gives big and "" gives small.
  const model = resolveCanonicalModelId(models, modelId) || resolveDefaultModelId(models);
  // The form may hold an alias from the time when the models were loading, so its model is
  // resolved before comparing.
  const isSameModel = isSameProvider && resolveCanonicalModelId(models, form.model) === model;
  const requestedThinkingOptionId = isSameModel
    ? form.thinkingOptionId
    : resolvePreferredThinkingOptionId({ availableModels: models, providerPrefs, modelId: model });
  // A kept option goes through this check as well, because the list of models may have changed
  // since it was chosen.
  const thinkingOptionId = resolveThinkingOptionId({
    availableModels: models,
    modelId: model,
    requestedThinkingOptionId,
  });
  return { model, thinkingOptionId };
}

function pickProviderAndModel(
  form: AgentFormValues,
  { provider, modelId, providerDef, providerModels, providerPrefs }: ProviderOffer & { modelId: string },
): AgentFormValues {
  const isSameProvider = form.provider === provider;
  const preferredModeId = providerPrefs?.mode;
  // With the same provider a mode that is set stays, whether or not the provider lists it.
  // Otherwise the remembered mode is preferred, and the provider's definition supplies the rest.
  return {
    provider,
    modeId: (isSameProvider && form.modeId) || resolvePreferredModeId({ preferredModeId, providerDef }),
    ...pickModel(form, modelId, providerModels, providerPrefs, isSameProvider),
  };
}

function pickProfile(
  action: ProviderOffer & { modelId: string; modeId: string; thinkingOptionId: string },
): AgentFormValues {
  const { provider, providerDef, providerModels, providerPrefs } = action;
  // The profile's model comes first, then the remembered one, then the provider's default.
  const modelId = action.modelId || (providerPrefs?.model ?? "");
  const model = resolveCanonicalModelId(providerModels, modelId) || resolveDefaultModelId(providerModels);
  const isOffered = (modeId: string | null | undefined) => providerDef?.modes.some(({ id }) => id === modeId);
  // The remembered mode counts only if the profile names none. With "plan" remembered and "ask" as
  // default, a profile with the unlisted mode "gone" gets "ask". If neither candidate is offered
  // the mode ends up empty.
  const modeId = [normalizeSelectedModelId(action.modeId) || providerPrefs?.mode, providerDef?.defaultModeId].find(
    isOffered,
  );
  const requestedThinkingOptionId = resolvePreferredThinkingOptionId({
    availableModels: providerModels,
    providerPrefs,
    modelId: model,
  });
  // Nothing is taken from the current form: a profile replaces all four values. Its own thinking
  // option is used as it stands, and only the remembered or default one is checked against the
  // model.
  return {
    provider,
    model,
    modeId: modeId ?? "",
    thinkingOptionId:
      action.thinkingOptionId ||
      resolveThinkingOptionId({ availableModels: providerModels, modelId: model, requestedThinkingOptionId }),
  };
}
