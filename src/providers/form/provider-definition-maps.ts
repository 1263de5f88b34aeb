import type { ProviderSnapshotEntry } from "@/protocol/provider-records";
import type { ProviderDefinition } from "../definitions/provider-definitions";

type Status = ProviderSnapshotEntry["status"];
export type ProviderDefinitionMap = ReadonlyMap<string, ProviderDefinition>;

/** A provider in one of these states may be filled into a form by the app. */
export const RESOLVABLE_PROVIDER_STATUSES: ReadonlySet<Status> = new Set(["ready", "loading"]);
/** A provider in one of these states can be chosen by a person. */
export const SELECTABLE_PROVIDER_STATUSES: ReadonlySet<Status> = new Set(["ready"]);

/** By provider id. */
export function buildProviderDefinitionMap(definitions: readonly ProviderDefinition[]): ProviderDefinitionMap {
  return new Map(definitions.map((definition) => [definition.id, definition]));
}

/** Only of providers in such a status; of all while the host has not told of any. */
export function buildProviderDefinitionMapForStatuses({
  snapshotEntries,
  providerDefinitions,
  statuses,
}: {
  snapshotEntries: readonly ProviderSnapshotEntry[] | undefined;
  providerDefinitions: readonly ProviderDefinition[];
  statuses: ReadonlySet<Status>;
}): ProviderDefinitionMap {
  if (!snapshotEntries?.length) return buildProviderDefinitionMap(providerDefinitions);
  const fitting = snapshotEntries.filter(({ enabled, status }) => enabled && statuses.has(status));
  const ids = new Set(fitting.map(({ provider }) => provider));
  return buildProviderDefinitionMap(providerDefinitions.filter(({ id }) => ids.has(id)));
}
