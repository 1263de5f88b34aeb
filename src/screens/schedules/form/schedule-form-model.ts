/*
 * Holds the state of one open schedule form outside React. Setters and outside updates pass their
 * changes to one publishing step, which derives the full state from the values and the current
 * offers (hosts, project targets, provider entries) and puts it in the store. Choosing a project
 * in another place clears the provider choice and requests a snapshot; the matching answer fills
 * in what the person has not chosen. Flags record the person's own choices, so that late
 * preferences or snapshots do not override them.
 */
import { dequal } from "dequal";
import { createStore } from "zustand/vanilla";
import type { ProviderSnapshotEntry } from "@/protocol/provider-records";
import { normalizeScheduleFormCadence } from "@/protocol/schedule-cadence";
import type { ScheduleCadence } from "@/protocol/schedule-records";
import { filterSelectableModels } from "@/providers/definitions/find-model";
import type { FormPreferences } from "@/providers/form/form-preferences";
import { resolveDefaultModelId, resolveThinkingOptionId } from "@/providers/form/model-choice";
import { describeProviderOffers } from "@/providers/form/provider-offers";
import {
  INITIAL_USER_MODIFIED,
  resolveFormStateFromProviderModels,
  type AgentFormInitialValues,
} from "@/providers/form/resolve-form-state";
import type { ScheduleProjectTarget } from "../project-targets";
import {
  buildInitialValues,
  deriveScheduleForm,
  type ScheduleFormHost,
  type ScheduleFormOffers,
  type ScheduleFormSnapshot,
  type ScheduleFormState,
  type ScheduleFormValues,
  type ScheduleIsolation,
} from "./schedule-form-state";
import { ThinkingDrafts } from "./thinking-drafts";

/**
 * Spread into a change whenever the host or directory changes. It also withdraws a snapshot
 * request that is still open.
 */
const noProvider = {
  selectedProvider: null,
  selectedModel: "",
  selectedMode: "",
  selectedThinkingOptionId: "",
  modelSelectorProviders: [],
  providerSnapshotRequest: null,
};

interface ProviderSnapshot {
  /**
   * Compared with the form's working directory before the entries are used.
   */
  cwd: string;
  entries: readonly ProviderSnapshotEntry[];
}

/** One opened form: what was typed and chosen in it, and what follows from that. Once closed, it never changes. */
class FormModel {
  readonly #store;
  readonly #timezone: string;
  /**
   * Keeps a thinking option for each pair of provider and model, so going back to a model can
   * bring its option back.
   */
  readonly #thinkingDrafts = new ThinkingDrafts();
  /** Of the schedule that is edited. */
  readonly #stored: AgentFormInitialValues | undefined;
  /**
   * The lists the state is derived from. The entries belong to the current directory and are
   * emptied when it changes.
   */
  #offers: ScheduleFormOffers;
  #preferences: FormPreferences | null;
  /**
   * A copy, because the setters write to these flags and the shared constant must stay as it is.
   */
  #userModified = { ...INITIAL_USER_MODIFIED, isolation: false };
  #isClosed = false;

  constructor(snapshot: ScheduleFormSnapshot) {
    const { hosts, schedule, defaults } = snapshot;
    this.#timezone = defaults.timezone ?? "UTC";
    this.#preferences = defaults.preferences ?? null;
    this.#offers = { hosts, targets: defaults.projectTargets, entries: [] };
    // Preferences go in before the option of the edited schedule, which is set further down.
    if (defaults.preferences) this.#thinkingDrafts.seed(defaults.preferences);
    // A schedule that talks to an existing agent leaves #stored undefined, since it has no
    // configuration of its own.
    if (schedule?.target.type === "new-agent") {
      const { provider, model, modeId, thinkingOptionId } = schedule.target.config;
      this.#stored = { provider, model, modeId, thinkingOptionId };
      if (model && thinkingOptionId) this.#thinkingDrafts.set(provider, model, thinkingOptionId);
    }
    const state = deriveScheduleForm(buildInitialValues(snapshot), this.#offers);
    this.#store = createStore(() => state);
  }

  /**
   * Arrow fields keep their "this", so getState, subscribe and the setters can be handed over as
   * plain callbacks.
   */
  getState = (): ScheduleFormState => this.#store.getState();
  /**
   * After closing, a subscriber still gets a function to call, but it is never added to the store.
   */
  subscribe = (listener: () => void): (() => void) => (this.#isClosed ? () => {} : this.#store.subscribe(listener));

  close = (): void => {
    // Nothing sets this back. Existing listeners stay subscribed but hear no more, since #publish
    // returns early.
    this.#isClosed = true;
  };

  applyHosts(hosts: readonly ScheduleFormHost[]): void {
    // Only a new array counts as a change. No value is passed, yet publishing derives the state
    // again from the new hosts.
    if (hosts !== this.#offers.hosts) this.#publish({}, { hosts });
  }

  applyProjectTargets(targets: readonly ScheduleProjectTarget[]): void {
    if (targets !== this.#offers.targets) this.#publish({}, { targets });
  }

  applyPreferences(preferences: FormPreferences | null = null): void {
    // The default turns undefined into null, as the constructor does, so preferences that are
    // still absent do not count as new.
    if (this.#isClosed || preferences === this.#preferences) return;
    this.#preferences = preferences;
    if (preferences) this.#thinkingDrafts.seed(preferences);
    const { mode } = this.getState();
    // Remembered isolation applies to a new schedule until the person picks one; an edited
    // schedule keeps its own.
    const isolation = mode === "create" && !this.#userModified.isolation ? preferences?.isolation : undefined;
    // Without entries there is nothing to choose from yet; applyProviderSnapshot resolves the
    // selection when they arrive. #preferences is already replaced here, because #resolveSelection
    // reads it.
    const hasProviders = this.#offers.entries.length > 0;
    this.#publish({
      ...(isolation && { isolation }),
      ...(hasProviders && this.#resolveSelection(this.#offers.entries)),
    });
  }

  /** An answer for a host or a directory that the person has left changes nothing. */
  applyProviderSnapshot(serverId: string, { cwd, entries }: ProviderSnapshot): void {
    const { selectedServerId, workingDir, providerSnapshotRequest, providerResolutionByServerId } = this.getState();
    // Spaces around a path do not count: "/repo " matches "/repo".
    if (this.#isClosed || serverId !== selectedServerId || cwd.trim() !== workingDir.trim()) return;
    this.#thinkingDrafts.canonicalize(entries);
    // Entries can also arrive unasked, for example as a later refresh. They update the selection
    // but leave the request and the resolution states alone.
    const isRequested = providerSnapshotRequest?.serverId === serverId;
    const changes: Partial<ScheduleFormValues> = {
      ...this.#resolveSelection(entries),
      modelSelectorProviders: describeProviderOffers(entries).modelSelectorProviders,
      ...(isRequested && {
        providerSnapshotRequest: null,
        providerResolutionByServerId: { ...providerResolutionByServerId, [serverId]: "complete" },
      }),
    };
    // Values and entries go in together, so no listener sees the new selection next to the old
    // entries.
    this.#publish(changes, { entries });
  }

  setName = (name: string): void => this.#publish({ name });
  setPrompt = (prompt: string): void => this.#publish({ prompt });
  setMaxRuns = (maxRuns: string): void => this.#publish({ maxRuns });
  setArchiveOnFinish = (archiveOnFinish: boolean): void => this.#publish({ archiveOnFinish });
  /** To be called as soon as the button is pressed, so that a second press finds it. */
  setSubmitting = (isSubmitting: boolean): void => this.#publish({ isSubmitting });
  setSubmitError = (submitError: string | null): void => this.#publish({ submitError });

  setCadence = (given: ScheduleCadence): void => {
    const cadence = normalizeScheduleFormCadence(given, this.#timezone);
    // Both fields get the same normalized cadence, so after an edit what is shown and what is sent
    // agree.
    this.#publish({ cadence, submitCadence: cadence });
  };

  setIsolation = (isolation: ScheduleIsolation): void => {
    // From here on, applyPreferences leaves the isolation alone.
    this.#userModified.isolation = true;
    this.#publish({ isolation });
  };

  setSessionMode = (selectedMode: string): void => {
    // Tells #resolveSelection that this mode is the person's own choice.
    this.#userModified.modeId = true;
    this.#publish({ selectedMode });
  };

  setHost = (serverId: string): void => {
    // Choosing the same host again must not wipe the project and the model.
    if (serverId === this.getState().selectedServerId) return;
    const place = { selectedServerId: serverId, workingDir: "", selectedProjectOptionId: "" };
    // The new host has no directory yet, so no snapshot is requested here; setProject does that.
    this.#publish({ ...place, ...noProvider, providerResolutionByServerId: {} }, { entries: [] });
  };

  /** Another directory may have other providers: what was chosen goes, and the new ones are asked for. */
  setProject = (optionId: string): void => {
    const target = this.#offers.targets.find((candidate) => candidate.optionId === optionId);
    if (!target) return;
    const { serverId, cwd } = target;
    const { selectedServerId, workingDir, selectedProjectOptionId, providerResolutionByServerId } = this.getState();
    // Two options may share a host and a directory. Switching between them changes only the option
    // id and keeps the provider, model and entries.
    const hasMoved = serverId !== selectedServerId || cwd !== workingDir;
    if (!hasMoved && optionId === selectedProjectOptionId) return;
    const place = { selectedServerId: serverId, workingDir: cwd, selectedProjectOptionId: optionId };
    this.#publish({ ...place, ...(hasMoved && noProvider) }, hasMoved ? { entries: [] } : {});
    if (!hasMoved) return;
    // Has to follow the publish above, whose noProvider sets the request to null. Other hosts keep
    // their states: { a: "complete" } becomes { a: "complete", b: "pending" }.
    this.#publish({
      providerSnapshotRequest: { serverId, cwd },
      providerResolutionByServerId: { ...providerResolutionByServerId, [serverId]: "pending" },
    });
  };

  setModel = (provider: string, modelId: string): void => {
    const { selectedProvider, selectedMode } = this.getState();
    const entry = this.#offers.entries.find((candidate) => candidate.provider === provider);
    const availableModels = filterSelectableModels(entry?.models);
    // A blank model id stands for the provider's default model.
    const selectedModel = modelId.trim() || resolveDefaultModelId(availableModels);
    // The remembered option is only a wish; the resolver below decides with the models on offer.
    const requestedThinkingOptionId = this.#thinkingDrafts.get(provider, selectedModel);
    const selectedThinkingOptionId = resolveThinkingOptionId({
      availableModels,
      modelId: selectedModel,
      requestedThinkingOptionId,
    });
    if (selectedModel && selectedThinkingOptionId) {
      // Stores the resolved option, which may differ from the one asked for.
      this.#thinkingDrafts.set(provider, selectedModel, selectedThinkingOptionId);
    }
    // A mode belongs to its provider. Another model of the same provider keeps it; another
    // provider starts with its default mode, else its first, else none. With no default and the
    // modes "x" and "y", that gives "x".
    const keptMode = provider === selectedProvider ? selectedMode.trim() : "";
    const mode = keptMode || (entry?.defaultModeId ?? entry?.modes?.[0]?.id ?? "");
    // The flags are replaced as a whole, so the one for isolation is carried over: choosing a
    // model says nothing about it.
    const { isolation } = this.#userModified;
    this.#userModified = { provider: true, model: true, modeId: true, thinkingOptionId: true, isolation };
    this.#publish({ selectedProvider: provider, selectedModel, selectedMode: mode, selectedThinkingOptionId });
  };

  setThinking = (selectedThinkingOptionId: string): void => {
    const { selectedProvider, selectedModel } = this.getState();
    if (selectedProvider && selectedModel) {
      // Remembered under the current pair, so setModel finds it when the person returns to this
      // model.
      this.#thinkingDrafts.set(selectedProvider, selectedModel, selectedThinkingOptionId);
    }
    this.#userModified.thinkingOptionId = true;
    this.#publish({ selectedThinkingOptionId });
  };

  /** What the person has not chosen: from the schedule, else from what was chosen last, else from the provider. */
  #resolveSelection(entries: readonly ProviderSnapshotEntry[]): Partial<ScheduleFormValues> {
    const state = this.getState();
    // An existing agent brings its own provider and model, so the form's values stay as they are.
    if (state.targetKind === "agent") return {};
    const { models, allowedProviderMap } = describeProviderOffers(entries);
    // In edit mode the preferences are replaced by an empty object, so choices made for other
    // schedules cannot seep into this one.
    const { provider, model, modeId, thinkingOptionId } = resolveFormStateFromProviderModels(
      this.#stored,
      (state.mode === "create" && this.#preferences) || {},
      models,
      this.#userModified,
      {
        provider: state.selectedProvider,
        model: state.selectedModel,
        modeId: state.selectedMode,
        thinkingOptionId: state.selectedThinkingOptionId,
      },
      allowedProviderMap,
    );
    return {
      selectedProvider: provider,
      selectedModel: model,
      selectedMode: modeId,
      selectedThinkingOptionId: thinkingOptionId,
    };
  }

  #publish(changes: Partial<ScheduleFormValues>, offers: Partial<ScheduleFormOffers> = {}): void {
    // The single gate for changes to the store: after close, late answers and setters end here.
    if (this.#isClosed) return;
    // The offers must be replaced before deriving, or the new state would follow from the old
    // lists.
    this.#offers = { ...this.#offers, ...offers };
    const before = this.getState();
    const next = deriveScheduleForm({ ...before, ...changes }, this.#offers);
    // The "true" replaces the state instead of merging it, so a field absent from the derived
    // state does not linger.
    this.#store.setState(keepEqualFields(before, next), true);
  }
}

export type ScheduleFormModel = FormModel;

/**
 * The class itself is not exported, so other modules get a model only through this function.
 */
export function openScheduleForm(snapshot: ScheduleFormSnapshot): ScheduleFormModel {
  return new FormModel(snapshot);
}

/** So that a letter in one field draws no other. */
function keepEqualFields(before: ScheduleFormState, next: ScheduleFormState): ScheduleFormState {
  // Deriving may build new but equal arrays and objects. If only the name goes from "a" to "ab",
  // the other fields keep their earlier references, and selectors that compare by reference see no
  // change.
  const kept = Object.entries(next).map(([name, value]) => {
    const known: unknown = before[name as keyof ScheduleFormState];
    return [name, dequal(known, value) ? known : value];
  });
  // The outer object is new each time, so a listener to the whole state runs on each publish, even
  // if no field differs.
  return Object.fromEntries(kept) as ScheduleFormState;
}
