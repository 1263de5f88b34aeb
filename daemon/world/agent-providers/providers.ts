import { createHash } from "node:crypto";
import { Listeners } from "../../../src/base/listeners.ts";
import type { AgentFeature } from "../../../src/protocol/agent-records.ts";
import {
  AGENT_PROVIDER_DEFINITIONS,
  isValidAgentProvider,
  type AgentProviderDefinition,
} from "../../../src/protocol/provider-catalog.ts";
import { ProviderOverrideSchema, type ProviderOverride } from "../../../src/protocol/provider-overrides.ts";
import { AgentModelDefinitionSchema, type ProviderSnapshotEntry } from "../../../src/protocol/provider-records.ts";
import type { Pace } from "../agents/pace.ts";
import type { DaemonConfig } from "../daemon-config.ts";
import { explainMissing, isInstalled, type AgentProgram } from "./agent-program.ts";
import { listScriptedFeatures, setFeatures } from "./provider-features.ts";
import type { ProviderOffers } from "./provider-offers.ts";
import { providerFacts } from "./provider-facts.ts";

/** Those that were added in the daemon's configuration have no more than an id. */
type KnownProvider = Pick<AgentProviderDefinition, "id"> & Partial<AgentProviderDefinition>;

export interface ProvidersSnapshot {
  cwd: string | undefined;
  entries: ProviderSnapshotEntry[];
  /** The same for the same entries, whenever they were fetched. */
  hash: string;
  /** By provider. */
  fetchedAt: Record<string, string>;
}

const lookTime = 1500;

/** The providers that the host offers. It takes a while to look at them, for each folder anew. */
export class Providers {
  /** Tells for which folder there is something new; for the host as a whole without one. */
  readonly updates = new Listeners<string | undefined>();
  /** What those that are programs let their agents be made with. */
  readonly offers: ProviderOffers;
  readonly #config: DaemonConfig;
  readonly #pace: Pace;
  /** By folder and provider: since when its facts are known. */
  readonly #fetchedAt = new Map<string | undefined, Map<string, string>>();

  constructor(config: DaemonConfig, pace: Pace, offers: ProviderOffers) {
    this.offers = offers;
    this.#config = config;
    this.#pace = pace;
    const tellAll = () => {
      for (const cwd of this.#fetchedAt.keys()) this.updates.call(cwd);
    };
    config.changes.add(tellAll);
    offers.changes.add(tellAll);
  }

  /** What the provider's agents run as. Nothing for one whose agents are scripted. */
  findProgram(id: string): AgentProgram | undefined {
    const { extends: base, command, env = {} } = this.#readOverride(id);
    return base === "acp" && command ? { command, env } : undefined;
  }

  /** The switches and choices that a new agent has, set as it is wished. */
  listFeatures(id: string, values?: Record<string, unknown>): AgentFeature[] {
    return setFeatures(this.findProgram(id) ? this.offers.get(id).features : listScriptedFeatures(id), values);
  }

  /** The first time for a folder it says only that they are being looked at; an update follows. */
  snapshot(cwd?: string): ProvidersSnapshot {
    if (!this.#fetchedAt.has(cwd)) void this.refresh(cwd);
    const fetchedAt = this.#fetchedAt.get(cwd) ?? new Map<string, string>();
    const entries = this.#definitions.map((definition) => this.#describe(definition, fetchedAt.has(definition.id)));
    const hash = createHash("sha256").update(JSON.stringify(entries)).digest("hex").slice(0, 16);
    return { cwd, entries, hash, fetchedAt: Object.fromEntries(fetchedAt) };
  }

  /** All of them, as they were found when somebody last looked. */
  get known(): ProviderSnapshotEntry[] {
    return this.#definitions.map((definition) => this.#describe(definition, true));
  }

  /** Which of them can be used, and what keeps the others. */
  get availability() {
    return this.known.map(({ provider, status, error }) => ({ provider, available: status === "ready", error }));
  }

  /** What is known of one provider, without having to look. */
  get(id: string): ProviderSnapshotEntry {
    const definition = this.#definitions.find((known) => known.id === id);
    if (!definition) throw new Error(`This host has no provider "${id}".`);
    return this.#describe(definition, true);
  }

  /** Looks at all of them again, or at some. */
  async refresh(cwd?: string, ids = this.#definitions.map(({ id }) => id)): Promise<void> {
    const fetchedAt = this.#fetchedAt.get(cwd) ?? new Map<string, string>();
    const isFirst = !this.#fetchedAt.has(cwd);
    this.#fetchedAt.set(cwd, fetchedAt);
    for (const id of ids) {
      fetchedAt.delete(id);
      if (!isFirst) this.offers.noteFailure(id); // Someone wants to try again.
    }
    if (!isFirst) this.updates.call(cwd);
    await this.#pace.wait(lookTime);
    for (const id of ids) fetchedAt.set(id, this.#pace.now().toISOString());
    this.updates.call(cwd);
  }

  get #definitions(): KnownProvider[] {
    const added = Object.keys(this.#config.value.providers).filter((id) => !isValidAgentProvider(id));
    return [...AGENT_PROVIDER_DEFINITIONS, ...added.map((id) => ({ id }))];
  }

  #readOverride(id: string): ProviderOverride {
    return ProviderOverrideSchema.safeParse(this.#config.value.providers[id] ?? {}).data ?? {};
  }

  #describe(definition: KnownProvider, isKnown: boolean): ProviderSnapshotEntry {
    const { id, label, description, modes = [], defaultModeId = null, enabledByDefault = true } = definition;
    const config = this.#config.value.providers[id] ?? {};
    const override = this.#readOverride(id);
    const program = this.findProgram(id);
    const base = {
      provider: id,
      source: definition.modes ? ("builtin" as const) : ("custom" as const),
      enabled: config.enabled ?? enabledByDefault,
      label: override.label ?? label,
      description: override.description ?? description,
    };
    if (!isKnown) return { ...base, status: "loading" };
    if (program && !isInstalled(program)) return { ...base, status: "unavailable", error: explainMissing(program) };
    const failure = program && this.offers.failureOf(id);
    if (failure) return { ...base, status: "error", error: failure };
    const offer = program && this.offers.get(id);
    const facts = offer ?? providerFacts[override.extends ?? id] ?? { models: [] };
    if (!("models" in facts)) return { ...base, ...facts };
    const models = [...(override.models ?? facts.models), ...(config.additionalModels ?? [])];
    return {
      ...base,
      status: "ready",
      models: models.map((model) => AgentModelDefinitionSchema.parse({ ...model, provider: id })),
      modes: [...(offer?.modes ?? modes)],
      defaultModeId: offer ? offer.defaultModeId : defaultModeId,
    };
  }
}
