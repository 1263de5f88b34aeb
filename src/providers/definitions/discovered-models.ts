import type { AgentModelDefinition } from "@/protocol/provider-records";
import { filterSelectableModels } from "./find-model";

/** The last models that were seen of one provider. The component that shows them keeps this. */
export interface DiscoveredModelsCache {
  serverId: string;
  provider: string;
  models: AgentModelDefinition[];
}

/** While a provider is being looked at again it has no models: then those that it had are still shown. */
export function resolveProviderDiscoveredModels({
  serverId,
  provider,
  currentModels,
  providerSnapshotRefreshing,
  previousCache,
}: {
  serverId: string;
  provider: string;
  currentModels: readonly AgentModelDefinition[] | null | undefined;
  providerSnapshotRefreshing: boolean;
  previousCache: DiscoveredModelsCache | null;
}): { models: AgentModelDefinition[]; cache: DiscoveredModelsCache | null } {
  const models = filterSelectableModels(currentModels) ?? [];
  if (models.length > 0) return { models, cache: { serverId, provider, models } };
  const isSame = previousCache?.serverId === serverId && previousCache.provider === provider;
  return { models: providerSnapshotRefreshing && isSame ? previousCache.models : [], cache: previousCache };
}
