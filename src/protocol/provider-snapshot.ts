import { mapUnlessSame } from "../base/map-unless-same.ts";
import type { ListProviderModelsPayload, ProvidersSnapshotPayload } from "./provider-messages.ts";
import type {
  AgentModelDefinition,
  CompactProviderSnapshot,
  CompactProviderSnapshotModel,
  ProviderSnapshotEntry,
  ProviderSnapshotThinkingSet,
} from "./provider-records.ts";
import type { SessionOutboundMessage } from "./session-messages.ts";

/** The same providers, with each distinct set of thinking options stored once. */
export function compactProviderSnapshot(entries: readonly ProviderSnapshotEntry[]): CompactProviderSnapshot {
  const thinkingSets: ProviderSnapshotThinkingSet[] = [];
  const positions = new Map<string, number>();

  function findThinkingSet(options: ProviderSnapshotThinkingSet["options"], defaultOptionId?: string): number {
    const set = { options, ...(defaultOptionId !== undefined && { defaultOptionId }) };
    const key = JSON.stringify(set);
    const position = positions.get(key) ?? thinkingSets.push(set) - 1;
    positions.set(key, position);
    return position;
  }

  function compactModel(model: AgentModelDefinition): CompactProviderSnapshotModel {
    const { provider: _provider, thinkingOptions, ...withDefault } = model;
    if (!thinkingOptions) return withDefault;
    const { defaultThinkingOptionId, ...fields } = withDefault;
    return { ...fields, thinkingSet: findThinkingSet(thinkingOptions, defaultThinkingOptionId) };
  }

  return {
    entries: entries.map(({ models, ...entry }) => (models ? { ...entry, models: models.map(compactModel) } : entry)),
    thinkingSets,
  };
}

/** Throws a RangeError, and only that, when a model points at a thinking set that isn't there. */
export function expandProviderSnapshot({ entries, thinkingSets }: CompactProviderSnapshot): ProviderSnapshotEntry[] {
  function expandModel(model: CompactProviderSnapshotModel, provider: string): AgentModelDefinition {
    const { thinkingSet, ...fields } = model;
    if (thinkingSet === undefined) return { ...fields, provider };
    const set = thinkingSets[thinkingSet];
    if (!set) throw new RangeError(`Provider snapshot references missing thinking set ${thinkingSet}`);
    const expanded = { ...fields, provider, thinkingOptions: set.options };
    return set.defaultOptionId === undefined ? expanded : { ...expanded, defaultThinkingOptionId: set.defaultOptionId };
  }

  return entries.map(({ models, ...entry }) =>
    models ? { ...entry, models: models.map((model) => expandModel(model, entry.provider)) } : entry,
  );
}

// The normalisers give back the very same object when there is nothing to change in it.

/** Some hosts mark a model's default thinking option only on the option; readers look for it on the model. */
export function normalizeAgentModelDefinition(model: AgentModelDefinition): AgentModelDefinition {
  if (model.defaultThinkingOptionId !== undefined) return model;
  const defaultOption = model.thinkingOptions?.find((option) => option.isDefault);
  return defaultOption ? { ...model, defaultThinkingOptionId: defaultOption.id } : model;
}

/** The models of one provider. */
export function normalizeAgentModelCatalog(models: AgentModelDefinition[]): AgentModelDefinition[] {
  return mapUnlessSame(models, normalizeAgentModelDefinition);
}

function normalizeModels<Owner extends { models?: AgentModelDefinition[] }>(owner: Owner): Owner {
  if (!owner.models) return owner;
  const models = normalizeAgentModelCatalog(owner.models);
  return models === owner.models ? owner : { ...owner, models };
}

export function normalizeListProviderModelsPayload(payload: ListProviderModelsPayload): ListProviderModelsPayload {
  return normalizeModels(payload);
}

type SnapshotContent = Pick<ProvidersSnapshotPayload, "entries" | "compactSnapshot" | "fetchedAt">;

/** With `expand` false a compact snapshot stays as it came, and the providers' times stay beside the entries. */
export function normalizeProvidersSnapshotPayload<Payload extends SnapshotContent>(
  payload: Payload,
  expand = true,
): Payload {
  const { compactSnapshot, fetchedAt } = payload;
  if (compactSnapshot && !expand) return payload;
  let entries = compactSnapshot
    ? expandProviderSnapshot(compactSnapshot)
    : mapUnlessSame(payload.entries, normalizeModels);
  if (fetchedAt && expand) {
    entries = mapUnlessSame(entries, (entry) => {
      // A host may call a provider "constructor".
      const time = Object.hasOwn(fetchedAt, entry.provider) ? fetchedAt[entry.provider] : undefined;
      return time && time !== entry.fetchedAt ? { ...entry, fetchedAt: time } : entry;
    });
  }
  return entries === payload.entries ? payload : { ...payload, entries };
}

/** Leaves messages of any other type alone. */
export function normalizeProviderSnapshotUpdateMessage(
  message: SessionOutboundMessage,
  expand = true,
): SessionOutboundMessage {
  if (message.type !== "providers_snapshot_update") return message;
  return { ...message, payload: normalizeProvidersSnapshotPayload(message.payload, expand) };
}
