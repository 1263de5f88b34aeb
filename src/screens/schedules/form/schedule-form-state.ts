/*
 * Turns what a schedule form is opened with, and what is chosen in it, into the state that its
 * fields and requests read. A snapshot first becomes plain values; these are then combined with
 * what the hosts offer to give labels, options, visible fields and whether the form can be sent.
 * The code keeps nothing between calls, so the second step has to run again after a change to
 * either side. The isolation stays in the values as it was chosen, and separate fields hold what
 * really applies, so a choice isn't lost while a host can't honour it.
 */
import { shortenPath } from "@/base/shorten-path";
import type { AgentModeDefinition, AgentModelDefinition, ProviderSnapshotEntry } from "@/protocol/provider-records";
import { normalizeScheduleFormCadence } from "@/protocol/schedule-cadence";
import type { ScheduleCadence, ScheduleSummary } from "@/protocol/schedule-records";
import { isNewAgentSchedule } from "@/protocol/schedule-words";
import { filterSelectableModels } from "@/providers/definitions/find-model";
import type { FormPreferences } from "@/providers/form/form-preferences";
import { resolveDefaultModel } from "@/providers/form/model-choice";
import { formatThinkingOptionLabel } from "@/providers/models/control-labels";
import type { ProviderSelectorProvider } from "@/providers/models/provider-rows";
import type { SelectFieldOption } from "@/ui/select-field/select-field";
import type { SelectFieldDisplay } from "@/ui/select-field/select-field-trigger";
import type { ScheduleProjectTarget } from "../project-targets";

/** A saved host, as the form sees it. */
export interface ScheduleFormHost {
  serverId: string;
  label: string;
  /** Whether the host can put runs into worktrees, and archive their agents. */
  supportsWorkspaceMultiplicity: boolean;
}

export type EditedSchedule = ScheduleSummary & { serverId: string };

/** What a form is opened with. */
export interface ScheduleFormSnapshot {
  mode: "create" | "edit";
  schedule?: EditedSchedule;
  hosts: readonly ScheduleFormHost[];
  /**
   * Leaving serverId out isn't the same as null: when it is left out of a new form, a single host
   * is picked by itself.
   */
  defaults: {
    /** Null: the person has to choose one. */
    serverId?: string | null;
    projectTargets: readonly ScheduleProjectTarget[];
    preferences?: FormPreferences;
    timezone?: string;
  };
}

export type CronCadence = Extract<ScheduleCadence, { type: "cron" }>;
export type ScheduleIsolation = "local" | "worktree";
type ThinkingOption = NonNullable<AgentModelDefinition["thinkingOptions"]>[number];

/** Which of the fields show that depend on others. */
export interface ScheduleFormDisclosure {
  showProjectField: boolean;
  showModelField: boolean;
  showThinkingField: boolean;
  showModeField: boolean;
  showIsolationField: boolean;
  showArchiveOnFinishField: boolean;
}

/** What was typed and chosen. An empty text: nothing. */
export interface ScheduleFormValues {
  mode: "create" | "edit";
  /** "agent": a heartbeat, of which only the cadence can be changed. */
  targetKind: "new-agent" | "agent";
  name: string;
  prompt: string;
  /**
   * Kept as typed, so it may be no number. It never blocks sending: text without a positive number
   * at its start is read as no limit.
   */
  maxRuns: string;
  cadence: CronCadence;
  /** What to send: absent until the cadence of an existing schedule is changed. */
  submitCadence?: CronCadence;
  selectedServerId: string | null;
  selectedProvider: string | null;
  selectedModel: string;
  selectedMode: string;
  selectedThinkingOptionId: string;
  workingDir: string;
  /**
   * Empty while the folder isn't that of an offered project. Once it is, the derived state takes
   * the id from the matching project instead of this one.
   */
  selectedProjectOptionId: string;
  archiveOnFinish: boolean;
  /**
   * The raw choice. It can be "worktree" where the host or the project doesn't allow that, so
   * fields and requests use the corrected values.
   */
  isolation: ScheduleIsolation;
  modelSelectorProviders: readonly ProviderSelectorProvider[];
  /** Whether the host's providers, once asked for, are known. */
  providerResolutionByServerId: Readonly<Record<string, "pending" | "complete">>;
  /** The providers that the form waits for. */
  providerSnapshotRequest: { serverId: string; cwd: string } | null;
  isSubmitting: boolean;
  submitError: string | null;
}

export interface ScheduleFormState extends ScheduleFormValues {
  hosts: readonly ScheduleFormHost[];
  projectOptions: readonly SelectFieldOption<string>[];
  projectDisplay: SelectFieldDisplay | null;
  selectedModelDisplay: SelectFieldDisplay | null;
  selectedModeDisplay: SelectFieldDisplay | null;
  selectedThinkingDisplay: SelectFieldDisplay | null;
  modeOptions: readonly AgentModeDefinition[];
  availableThinkingOptions: readonly ThinkingOption[];
  canUseWorktreeIsolation: boolean;
  /** What the field shows, and what is sent. */
  effectiveIsolation: ScheduleIsolation;
  /**
   * This and the next are undefined when the host lacks workspace multiplicity or isn't in the
   * list, so neither choice is sent to it.
   */
  submitIsolation?: ScheduleIsolation;
  submitArchiveOnFinish?: boolean;
  disclosure: ScheduleFormDisclosure;
  canSubmit: boolean;
}

/** What hosts have told, which changes while the form is open. */
export interface ScheduleFormOffers {
  hosts: readonly ScheduleFormHost[];
  targets: readonly ScheduleProjectTarget[];
  entries: readonly ProviderSnapshotEntry[];
}

const hourly: ScheduleCadence = { type: "every", everyMs: 3_600_000 };

/**
 * An edited schedule stays on its own host. For a new one a given default wins, then a lone host
 * is taken; with none or several the answer is null and the person has to choose.
 */
function resolveInitialServerId({ mode, schedule, hosts, defaults }: ScheduleFormSnapshot): string | null {
  if (mode === "edit") return schedule?.serverId ?? defaults.serverId ?? null;
  // Compared with undefined because null is an answer too: a fallback with ?? would pick the lone
  // host against it.
  if (defaults.serverId !== undefined) return defaults.serverId;
  return hosts.length === 1 ? hosts[0]!.serverId : null;
}

export function buildInitialValues(snapshot: ScheduleFormSnapshot): ScheduleFormValues {
  const { mode, schedule, defaults } = snapshot;
  const { timezone = "UTC", preferences } = defaults;
  // A heartbeat has no such config, so its provider, model and folder all start empty.
  const config = schedule && isNewAgentSchedule(schedule) ? schedule.target.config : undefined;
  const targetKind = mode === "edit" && schedule?.target.type === "agent" ? "agent" : "new-agent";
  const selectedServerId = resolveInitialServerId(snapshot);
  const workingDir = config?.cwd ?? "";
  const cwd = workingDir.trim();
  const cadence = normalizeScheduleFormCadence(schedule?.cadence ?? hourly, timezone);
  // With a host and a folder known from the start, the providers are needed at once, so the host
  // begins as "pending". A heartbeat asks for none.
  const providerSnapshotRequest =
    targetKind === "new-agent" && selectedServerId && cwd ? { serverId: selectedServerId, cwd } : null;
  // An existing config without an isolation means "local". The remembered preference counts only
  // where there is no config, or editing would show a worktree for runs that don't use one.
  return {
    mode,
    targetKind,
    name: schedule?.name ?? "",
    prompt: schedule?.prompt ?? "",
    maxRuns: schedule?.maxRuns?.toString() ?? "",
    cadence,
    ...(!schedule && { submitCadence: cadence }),
    selectedServerId,
    selectedProvider: config?.provider ?? null,
    selectedModel: config?.model ?? "",
    selectedMode: config?.modeId ?? "",
    selectedThinkingOptionId: config?.thinkingOptionId ?? "",
    workingDir,
    selectedProjectOptionId: "",
    archiveOnFinish: config?.archiveOnFinish ?? true,
    isolation: (config ? config.isolation : preferences?.isolation) ?? "local",
    modelSelectorProviders: [],
    providerResolutionByServerId: providerSnapshotRequest ? { [providerSnapshotRequest.serverId]: "pending" } : {},
    providerSnapshotRequest,
    isSubmitting: false,
    submitError: null,
  };
}

/** The model as pickers list it. One that isn't listed counts as the provider's default. */
function resolveEffectiveModel(entry: ProviderSnapshotEntry | undefined, modelId: string): AgentModelDefinition | null {
  const models = filterSelectableModels(entry?.models);
  if (!models || !modelId.trim()) return null;
  // Only an exact id matches. An alias, such as "b" for "big" in the tests, counts as not listed
  // here and gives the default.
  return models.find(({ id }) => id === modelId) ?? resolveDefaultModel(models);
}

/**
 * "local" passes as it is, and "worktree" passes where it can be had. Elsewhere "worktree" lasts
 * until the host's providers are complete and then falls to "local", as for project "two" in the
 * tests, which is no repository.
 */
function resolveEffectiveIsolation(
  { isolation, selectedServerId, providerResolutionByServerId }: ScheduleFormValues,
  canUseWorktree: boolean,
): ScheduleIsolation {
  if (isolation !== "worktree" || canUseWorktree) return isolation;
  // What was chosen last time shows as such until the host has spoken.
  return providerResolutionByServerId[selectedServerId ?? ""] === "complete" ? "local" : "worktree";
}

/** Works out everything that follows from the choices. */
export function deriveScheduleForm(
  values: ScheduleFormValues,
  { hosts, targets, entries }: ScheduleFormOffers,
): ScheduleFormState {
  const { selectedServerId, selectedProvider, selectedModel, selectedMode, selectedThinkingOptionId } = values;
  const cwd = values.workingDir.trim();
  // Undefined until the provider is listed. Modes and thinking options are then empty, which hides
  // their fields, and labels fall back on the stored ids.
  const entry = selectedProvider ? entries.find(({ provider }) => provider === selectedProvider) : undefined;
  const modeOptions = entry?.modes ?? [];
  const model = resolveEffectiveModel(entry, selectedModel);
  const availableThinkingOptions = model?.thinkingOptions ?? [];
  const thinking = availableThinkingOptions.find(({ id }) => id === selectedThinkingOptionId);

  const host = hosts.find(({ serverId }) => serverId === selectedServerId);
  const isMultiple = host?.supportsWorkspaceMultiplicity === true;
  const hostTargets = targets.filter(({ serverId }) => serverId === selectedServerId);
  // The folder has to equal that of a project on this host. "/one/app" doesn't match "/one", so it
  // is labelled with its shortened path and gets no isolation field.
  const target = cwd ? hostTargets.find((candidate) => candidate.cwd === cwd) : undefined;
  const canUseWorktreeIsolation = isMultiple && target?.isGit === true;
  const effectiveIsolation = resolveEffectiveIsolation(values, canUseWorktreeIsolation);

  const state = {
    ...values,
    hosts,
    projectOptions: hostTargets.map(({ optionId, projectName }) => ({
      id: optionId,
      value: optionId,
      label: projectName,
    })),
    projectDisplay: target ? { label: target.projectName } : cwd ? { label: shortenPath(cwd) } : null,
    selectedProjectOptionId: target?.optionId ?? values.selectedProjectOptionId,
    selectedModelDisplay: selectedModel.trim() ? { label: model?.label ?? selectedModel } : null,
    selectedModeDisplay: selectedMode.trim()
      ? { label: modeOptions.find(({ id }) => id === selectedMode)?.label ?? selectedMode }
      : null,
    selectedThinkingDisplay: selectedThinkingOptionId.trim()
      ? { label: formatThinkingOptionLabel(thinking ?? { id: selectedThinkingOptionId }) }
      : null,
    modeOptions,
    availableThinkingOptions,
    canUseWorktreeIsolation,
    effectiveIsolation,
    submitIsolation: isMultiple ? effectiveIsolation : undefined,
    submitArchiveOnFinish: isMultiple ? values.archiveOnFinish : undefined,
  };
  // These two come last because they read derived fields, such as the mode options and the
  // project's id, and not the raw values alone.
  return { ...state, disclosure: resolveDisclosure(state, isMultiple), canSubmit: resolveCanSubmit(state) };
}

type Derived = Omit<ScheduleFormState, "disclosure" | "canSubmit">;

/**
 * Each step includes the one before: a new agent, then a folder, then a provider. For a heartbeat
 * every flag is therefore false.
 */
function resolveDisclosure(state: Derived, isMultiple: boolean): ScheduleFormDisclosure {
  const isNewAgent = state.targetKind === "new-agent";
  const hasPlace = isNewAgent && state.workingDir.trim() !== "";
  const hasProvider = hasPlace && state.selectedProvider !== null;
  return {
    showProjectField: isNewAgent && (state.mode === "edit" || state.selectedServerId !== null),
    showModelField: hasPlace,
    showThinkingField: hasProvider && state.selectedModel.trim() !== "" && state.availableThinkingOptions.length > 0,
    showModeField: hasProvider && state.modeOptions.length > 0,
    showIsolationField: hasPlace && state.canUseWorktreeIsolation,
    showArchiveOnFinishField: hasPlace && isMultiple,
  };
}

function resolveCanSubmit(state: Derived): boolean {
  if (state.targetKind === "agent") return state.submitCadence !== undefined;
  // A new schedule needs a chosen project, while an edited one may stay in a folder that belongs
  // to none, such as "/home/me/elsewhere" in the tests.
  const isPlaced = state.workingDir.trim() !== "" && (state.mode === "edit" || state.selectedProjectOptionId !== "");
  return state.prompt.trim() !== "" && isPlaced && isSelectedModelValid(state);
}

/**
 * A provider without a list of models can't be sent. With a list, an empty model is valid, and any
 * other has to be among its rows.
 */
function isSelectedModelValid({ selectedProvider, selectedModel, modelSelectorProviders }: Derived): boolean {
  const selection = modelSelectorProviders.find(({ id }) => id === selectedProvider)?.modelSelection;
  if (selection?.kind !== "models") return false;
  return selectedModel.trim() === "" || selection.rows.some(({ modelId }) => modelId === selectedModel);
}

type TypedField = "name" | "prompt" | "maxRuns" | "canSubmit" | "isSubmitting";
/**
 * A set of plain strings, so that names from Object.entries can be looked up. The satisfies clause
 * rejects a wrong name but doesn't notice one that is left out.
 */
const typedFields = new Set<string>(["name", "prompt", "maxRuns", "canSubmit", "isSubmitting"] satisfies TypedField[]);

/** Without what is typed, and what follows from each letter of it. */
export type ScheduleFormChoices = Omit<ScheduleFormState, TypedField>;

/**
 * Compares by identity, not by content. Each derivation builds new arrays and labels, so two
 * results count as the same only if equal parts were carried over from the earlier state first.
 */
export function hasSameChoices(before: ScheduleFormState, next: ScheduleFormState): boolean {
  return Object.entries(next).every(
    ([name, value]) => typedFields.has(name) || value === before[name as keyof ScheduleFormState],
  );
}
