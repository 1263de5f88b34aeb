/*
 * Turns a host's provider entries into what pickers show. Each entry that is switched on becomes a
 * provider whose modelSelection holds rows, a loading state or an error. The other functions read
 * that result: they collect rows across providers, or find the label for a choice. A provider with
 * rows has at least one, since an empty list of models is replaced by a default row.
 */
import { firstOfEach } from "@/base/first-of-each";
import { i18n } from "@/i18n/i18n";
import type { AgentModelDefinition, ProviderSnapshotEntry } from "@/protocol/provider-records";
import { filterSelectableModels } from "../definitions/find-model";

/** A model as pickers show it. */
export interface ProviderModelRow {
  /** The row's key in any list. */
  favoriteKey: string;
  provider: string;
  providerLabel: string;
  /** Empty: whatever the provider takes by itself. */
  modelId: string;
  modelLabel: string;
  description?: string;
  isDefault?: boolean;
}

/** A provider as pickers show it. */
export interface ProviderSelectorProvider {
  id: string;
  label: string;
  modelSelection:
    | { kind: "models"; /** Never empty. */ rows: readonly ProviderModelRow[] }
    | { kind: "loading" }
    | { kind: "error"; message: string; /** The host doesn't have it. */ isMissing?: boolean };
}

type ModelSelection = ProviderSelectorProvider["modelSelection"];

/** Under which a model's row and its profiles find each other. */
export function buildModelKey(provider: string, modelId: string): string {
  // An empty model id is valid and leaves the colon at the end, as in "none:" for the default row
  // of provider "none".
  return `${provider}:${modelId}`;
}

function buildModelSelection(
  provider: string,
  providerLabel: string,
  models: readonly AgentModelDefinition[] | undefined,
): ModelSelection {
  // Undefined means that the models are not known yet. An empty list is an answer, and leads to
  // the default row below.
  if (!models) return { kind: "loading" };
  const common = { provider, providerLabel };
  // Each id gets one row, from the first model that has it, because favoriteKey is built from the
  // id and has to be unique in a list.
  const rows = firstOfEach(filterSelectableModels(models) ?? [], ({ id }) => id).map((model): ProviderModelRow => ({
    ...common,
    favoriteKey: buildModelKey(provider, model.id),
    modelId: model.id,
    modelLabel: model.label,
    description: model.description ?? model.id,
    isDefault: model.isDefault,
  }));
  if (rows.length > 0) return { kind: "models", rows };
  const modelLabel = i18n.t("providerSelection.defaultModel");
  // The empty modelId matches an empty selection, so resolveSelectedModelLabel finds this row when
  // no model is chosen.
  const defaultRow = { ...common, favoriteKey: buildModelKey(provider, ""), modelId: "", modelLabel, isDefault: true };
  return { kind: "models", rows: [defaultRow] };
}

function buildEntryModelSelection(entry: ProviderSnapshotEntry, label: string): ModelSelection {
  const { provider, status, models, error } = entry;
  // What is known stays on offer while the host looks again, or has failed to.
  if (status === "ready" || models?.length) return buildModelSelection(provider, label, models);
  if (status === "loading") return { kind: "loading" };
  const isMissing = status === "unavailable";
  const reason = isMissing ? "providerSelection.unavailable" : "providerSelection.unknownError";
  // An empty error text also gives way to the translated reason.
  return { kind: "error", message: error || i18n.t(reason), isMissing };
}

/** Of the providers that are switched on. */
export function buildSelectableProviderSelectorProviders(
  entries: readonly ProviderSnapshotEntry[] | undefined,
): ProviderSelectorProvider[] {
  // Duplicates go before the filter: if a provider's first entry is switched off, a later one that
  // is on doesn't bring it back.
  return firstOfEach(entries ?? [], ({ provider }) => provider)
    .filter(({ enabled }) => enabled)
    .map((entry) => {
      const label = entry.label || entry.provider;
      return { id: entry.provider, label, modelSelection: buildEntryModelSelection(entry, label) };
    });
}

/**
 * One shared list, so that repeated calls for a provider without rows return the same reference.
 */
const none: readonly ProviderModelRow[] = [];

export function getProviderModelRows({ modelSelection }: ProviderSelectorProvider): readonly ProviderModelRow[] {
  return modelSelection.kind === "models" ? modelSelection.rows : none;
}

export function getAllProviderModelRows(providers: readonly ProviderSelectorProvider[]): ProviderModelRow[] {
  // Keeps the order of the providers and of the rows in each; those that load or have failed add
  // nothing.
  return providers.flatMap(getProviderModelRows);
}

/** What a trigger says of the chosen model. */
export function resolveSelectedModelLabel({
  providers,
  selectedProvider,
  selectedModel,
  isLoading,
}: {
  providers: readonly ProviderSelectorProvider[];
  selectedProvider: string;
  selectedModel: string;
  isLoading: boolean;
}): string {
  const provider = selectedProvider.trim() && providers.find(({ id }) => id === selectedProvider);
  // isLoading matters only here, where no provider was found. After this the provider's own state
  // decides.
  if (!provider) return i18n.t(isLoading ? "providerSelection.loading" : "providerSelection.selectModel");
  const { modelSelection } = provider;
  if (modelSelection.kind === "loading") return i18n.t("providerSelection.loading");
  if (modelSelection.kind === "error") return i18n.t("providerSelection.error");
  const { rows } = modelSelection;
  const row = rows.find(({ modelId }) => modelId === selectedModel);
  // A chosen model that isn't listed is shown by its id; the default's label would name a model
  // that was not chosen.
  if (!row && selectedModel.trim()) return selectedModel.trim();
  return (
    (row ?? rows.find(({ isDefault }) => isDefault) ?? rows[0])?.modelLabel ?? i18n.t("providerSelection.selectModel")
  );
}

/** For lists in which several providers stand. */
export function buildProviderQualifiedDescription({ providerLabel, description }: ProviderModelRow): string {
  return description ? `${providerLabel} · ${description}` : providerLabel;
}
