import type { DaemonProviderModel, MutableDaemonConfig, MutableDaemonConfigPatch } from "@/protocol/daemon-config";

const none: readonly DaemonProviderModel[] = [];

/** The models that the person has added to a provider. */
export function listCustomModels(
  config: Pick<MutableDaemonConfig, "providers"> | null,
  provider: string,
): readonly DaemonProviderModel[] {
  // A host may call a provider "constructor".
  const isConfigured = config && Object.hasOwn(config.providers, provider);
  return (isConfigured && config.providers[provider]?.additionalModels) || none;
}

const replaceModels = (provider: string, additionalModels: DaemonProviderModel[]): MutableDaemonConfigPatch => ({
  providers: { [provider]: { additionalModels } },
});

/** Null where there is nothing to change. */
export function buildModelRemoval(
  config: MutableDaemonConfig,
  provider: string,
  id: string,
): MutableDaemonConfigPatch | null {
  const models = listCustomModels(config, provider);
  const rest = models.filter((model) => model.id !== id);
  return rest.length === models.length ? null : replaceModels(provider, rest);
}

/** Null where there is nothing to change. */
export function buildModelAddition(
  config: MutableDaemonConfig,
  provider: string,
  id: string,
): MutableDaemonConfigPatch | null {
  const models = listCustomModels(config, provider);
  if (models.some((model) => model.id === id)) return null;
  return replaceModels(provider, [...models, { id, label: id }]);
}
