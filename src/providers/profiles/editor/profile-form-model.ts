/*
 * Keeps the state of one profile form outside React, in a vanilla zustand store. The setters and
 * the answers from outside end in one private publish step, which lays the changes over the
 * current values and has deriveProfileForm work out the whole state again, together with the
 * catalog and the latest feature answer. Feature answers must carry the request key found in the
 * state when they were asked for.
 */
import { createStore, type StoreApi } from "zustand/vanilla";
import type { AgentFeature } from "@/protocol/agent-records";
import type { AgentProfile } from "@/protocol/agent-profiles";
import type { ProviderSnapshotEntry } from "@/protocol/provider-records";
import type { SelectFieldDisplay } from "@/ui/select-field/select-field-trigger";
import { filterSelectableModels } from "../../definitions/find-model";
import { pruneFeatureValues } from "../../form/feature-values";
import {
  deriveProfileForm,
  type AgentProfileFormState,
  type ProfileFormOffers,
  type ProfileFormValues,
} from "./profile-form-state";

/** What a new profile begins with. */
export interface AgentProfileSeed {
  provider?: string;
  modelId?: string;
  name?: string;
}

export type AgentProfileFormInput =
  | { mode: "create"; seed?: AgentProfileSeed }
  | { mode: "edit"; profile: AgentProfile };

/**
 * Until a better label is known an id is shown as itself; "" means nothing chosen and gives null.
 */
const show = (id: string): SelectFieldDisplay | null => (id ? { label: id } : null);

/**
 * Brings both kinds of input to one shape in which a missing text is "", so that later code has
 * one empty value to compare with.
 */
function readInput(input: AgentProfileFormInput): ProfileFormValues {
  const { provider = "", modelId = "", name = "" } = (input.mode === "create" && input.seed) || {};
  // The seed takes the shape of a profile so that one path below serves both modes. Its empty id
  // is not copied into the form values.
  const seeded: AgentProfile = { id: "", name, provider, model: modelId };
  const profile = input.mode === "edit" ? input.profile : seeded;
  const { model = "", modeId = "", thinkingOptionId = "" } = profile;
  return {
    name: profile.name,
    icon: profile.icon ?? "",
    color: profile.color ?? "",
    notes: profile.notes ?? "",
    provider: profile.provider,
    modelId: model,
    modeId,
    thinkingOptionId,
    featureValues: profile.featureValues ?? {},
    providerDisplay: show(profile.provider),
    modelDisplay: show(model),
    modeDisplay: show(modeId),
    thinkingDisplay: show(thinkingOptionId),
    isSubmitting: false,
    submitError: null,
  };
}

/**
 * Cleared as a pair; otherwise the field could show a label for a choice that is no longer held.
 */
const noThinking = { thinkingOptionId: "", thinkingDisplay: null };

/** One opened form: what was typed and chosen in it, and what follows from that. */
export class AgentProfileFormModel {
  readonly #store: StoreApi<AgentProfileFormState>;
  /**
   * What the form can choose from, as opposed to what was chosen. It has to be replaced before
   * publishing, as the derivation reads it then.
   */
  #offers: ProfileFormOffers = {};

  constructor(input: AgentProfileFormInput) {
    const state = deriveProfileForm(readInput(input), this.#offers);
    this.#store = createStore(() => state);
  }

  /**
   * Arrow functions here and in the setters keep their this when passed on bare, as the modal does
   * with model.setName.
   */
  getState = (): AgentProfileFormState => this.#store.getState();
  subscribe = (listener: () => void): (() => void) => this.#store.subscribe(listener);

  /**
   * The true replaces the whole state instead of merging, so nothing from an earlier derivation
   * lingers. Called without changes, it derives the state again from new offers.
   */
  #publish(changes: Partial<ProfileFormValues> = {}): void {
    this.#store.setState(deriveProfileForm({ ...this.getState(), ...changes }, this.#offers), true);
  }

  applyProviderCatalog(catalog: readonly ProviderSnapshotEntry[]): void {
    this.#offers = { ...this.#offers, catalog };
    this.#publish();
  }

  /** An answer for a choice that is no longer the current one changes nothing. */
  applyFeatures(key: string, features: AgentFeature[]): void {
    const { featureRequestKey, featureValues } = this.getState();
    if (key !== featureRequestKey) return;
    this.#offers = { ...this.#offers, answer: { key, features } };
    // Stored values that the answer does not cover go: { fast: true, old: 1 } with just "fast"
    // offered becomes { fast: true }.
    this.#publish({ featureValues: pruneFeatureValues(featureValues, features) });
  }

  /** The values stay, and are saved with the profile. */
  applyFeaturesUnavailable(key: string): void {
    if (key !== this.getState().featureRequestKey) return;
    // An empty list is recorded as the answer for this key. Unlike in applyFeatures, nothing is
    // pruned.
    this.#offers = { ...this.#offers, answer: { key, features: [] } };
    this.#publish();
  }

  setName = (name: string): void => this.#publish({ name });
  setNotes = (notes: string): void => this.#publish({ notes });
  setAppearance = (appearance: { icon: string; color: string }): void => this.#publish(appearance);

  setProvider = (provider: string, providerDisplay: SelectFieldDisplay): void => {
    // Choosing the same provider again must not wipe the choices that depend on it, which the
    // lines below do.
    if (provider === this.getState().provider) return;
    const empty = { modelId: "", modelDisplay: null, modeId: "", modeDisplay: null, ...noThinking, featureValues: {} };
    this.#publish({ provider, providerDisplay, ...empty });
  };

  setModel = (modelId: string, modelDisplay: SelectFieldDisplay): void => {
    const { provider, modelId: current, thinkingOptionId } = this.getState();
    if (modelId === current) return;
    const models = filterSelectableModels(this.#offers.catalog?.find((each) => each.provider === provider)?.models);
    const model = models?.find(({ id }) => id === modelId);
    // Going from "small" with "low" to a model that offers just "high" gives false and clears the
    // thinking option. Without a catalog, or for a model not in it, this is undefined and clears
    // it as well.
    const isKept = model?.thinkingOptions?.some(({ id }) => id === thinkingOptionId);
    this.#publish({ modelId, modelDisplay, ...(!isKept && noThinking) });
  };

  setMode = (modeId: string, modeDisplay: SelectFieldDisplay): void => this.#publish({ modeId, modeDisplay });
  setThinking = (thinkingOptionId: string, thinkingDisplay: SelectFieldDisplay): void =>
    this.#publish({ thinkingOptionId, thinkingDisplay });

  /**
   * Copies the values before changing one, as the object may still be the one that belongs to the
   * profile passed in.
   */
  setFeatureValue = (featureId: string, value: boolean | string): void =>
    this.#publish({ featureValues: { ...this.getState().featureValues, [featureId]: value } });

  setSubmitting = (isSubmitting: boolean): void => this.#publish({ isSubmitting });
  setSubmitError = (submitError: string | null): void => this.#publish({ submitError });
}
