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
  const definitionMap = buildProviderDefinitionMap(providerDefinitions);
  const modelSelectorProviders = buildSelectableProviderSelectorProviders(snapshotEntries);
  // A host that looks at a provider again goes on offering its models: pressing one must not do nothing.
  const offered = modelSelectorProviders.filter(({ modelSelection }) => modelSelection.kind === "models");
  const offeredIds = new Set(offered.map(({ id }) => id));
  return {
    providerDefinitions,
    definitionMap,
    allowedProviderMap: definitionsFor(RESOLVABLE_PROVIDER_STATUSES),
    selectableProviderMap: new Map([
      ...definitionsFor(SELECTABLE_PROVIDER_STATUSES),
      ...[...definitionMap].filter(([id]) => offeredIds.has(id)),
    ]),
    entries: new Map(entries.map((entry) => [entry.provider, entry])),
    /** Whatever the provider's status. */
    models,
    /** Null for a provider that is not ready. */
    providerModelsByProvider: new Map<string, AgentModelDefinition[] | null>(
      entries.map(({ provider, status }) => [provider, status === "ready" ? (models.get(provider) ?? null) : null]),
    ),
    modelSelectorProviders,
  };
}
