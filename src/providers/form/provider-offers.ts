import { firstOfEach } from "@/base/first-of-each";
import type { AgentModelDefinition, ProviderSnapshotEntry } from "@/protocol/provider-records";
import { filterSelectableModels } from "../definitions/find-model";
import { buildProviderDefinitions } from "../definitions/provider-definitions";
import { buildSelectableProviderSelectorProviders } from "../models/provider-rows";
import {
  buildProviderDefinitionMap,
  buildProviderDefinitionMapForStatuses,
  RESOLVABLE_PROVIDER_STATUSES,
  SELECTABLE_PROVIDER_STATUSES,
} from "./provider-definition-maps";

/** What the form for a new agent reads of a host's providers, worked out once for each snapshot. */
export function describeProviderOffers(snapshotEntries: readonly ProviderSnapshotEntry[] | undefined) {
  const providerDefinitions = buildProviderDefinitions(snapshotEntries);
  const definitionsFor = (statuses: typeof SELECTABLE_PROVIDER_STATUSES) =>
    buildProviderDefinitionMapForStatuses({ snapshotEntries, providerDefinitions, statuses });
  const entries = firstOfEach(snapshotEntries ?? [], ({ provider }) => provider);
  const models = new Map(entries.map(({ provider, models: list }) => [provider, filterSelectableModels(list)]));
  return {
    providerDefinitions,
    definitionMap: buildProviderDefinitionMap(providerDefinitions),
    allowedProviderMap: definitionsFor(RESOLVABLE_PROVIDER_STATUSES),
    selectableProviderMap: definitionsFor(SELECTABLE_PROVIDER_STATUSES),
    entries: new Map(entries.map((entry) => [entry.provider, entry])),
    /** Whatever the provider's status. */
    models,
    /** Null for a provider that is not ready. */
    providerModelsByProvider: new Map<string, AgentModelDefinition[] | null>(
      entries.map(({ provider, status }) => [provider, status === "ready" ? (models.get(provider) ?? null) : null]),
    ),
    modelSelectorProviders: buildSelectableProviderSelectorProviders(snapshotEntries),
  };
}
