import { createHash } from "node:crypto";
import { Listeners } from "../../../src/base/listeners.ts";
import type { AgentFeature } from "../../../src/protocol/agent-records.ts";
import type { AgentSessionConfig } from "../../../src/protocol/agent-session-config.ts";
import { AGENT_PROVIDER_DEFINITIONS, type AgentProviderDefinition } from "../../../src/protocol/provider-catalog.ts";
import { ProviderOverrideSchema, type ProviderOverride } from "../../../src/protocol/provider-overrides.ts";
import { AgentModelDefinitionSchema, type ProviderSnapshotEntry } from "../../../src/protocol/provider-records.ts";
import type { Pace } from "../agents/pace.ts";
import type { DaemonConfig } from "../daemon-config.ts";
import { sortBy } from "../sort-by.ts";
import { explainMissing, findInstalled, type AgentProgram } from "./agent-program.ts";
import { findBuiltinCommand } from "./builtin-programs.ts";
import type { ProviderOffer, ProviderOffers } from "./provider-offers.ts";
import { listScriptedFeatures } from "./scripted-models.ts";
import { listScriptedProviders, type ScriptedProvider } from "./scripted-providers.ts";
import { setFeatures } from "./set-features.ts";
import type { OwnOptions } from "./tool-rules.ts";

/** Those that were added in the daemon's configuration have no more than an id. */
type KnownProvider = Pick<AgentProviderDefinition, "id"> & Partial<ScriptedProvider>;

/** What the switches and choices of an agent depend on. */
interface FeatureContext extends Partial<Pick<AgentSessionConfig, "cwd" | "featureValues">> {
  model?: string | null | undefined;
}

interface ProvidersOptions {
  config: DaemonConfig;
  pace: Pace;
  offers: ProviderOffers;
  /** The project that a folder belongs to. */
  findProject: (folder: string) => string | undefined;
  /** Has a program say what its agents can be made with. Resolves when that is known, or why it is not. */
  hearOffer: (id: string) => Promise<void>;
  /** Turns on all that there is to try, and has scripts stand in for programs that may not be installed. */
  all?: boolean | undefined;
}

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
  /** Of a host with a demonstration. In its other projects agents that play scripts stand behind those that work. */
  isDemoProject: ((projectId: string) => boolean) | undefined;
  readonly #findProject: ProvidersOptions["findProject"];
  readonly #hearOffer: ProvidersOptions["hearOffer"];
  /** Of the programs that are being asked. */
  readonly #hearings = new Map<string, Promise<void>>();
  readonly #config: DaemonConfig;
  readonly #pace: Pace;
  readonly #all: boolean;
  /** By folder and provider: when its facts were fetched; undefined while they are being fetched. */
  readonly #fetchedAt = new Map<string | undefined, Map<string, string | undefined>>();
  readonly #scripted: readonly ScriptedProvider[];
  /** Scripted providers that play a failure until somebody tries again, and were tried again. */
  readonly #healed = new Set<string>();

  constructor({ config, pace, offers, findProject, hearOffer, all = false }: ProvidersOptions) {
    this.offers = offers;
    this.#findProject = findProject;
    this.#hearOffer = hearOffer;
    this.#config = config;
    this.#pace = pace;
    this.#all = all;
    this.#scripted = listScriptedProviders(all);
    const tellAll = () => {
      for (const cwd of this.#fetchedAt.keys()) this.updates.call(cwd);
    };
    config.changes.add(tellAll);
    offers.changes.add(tellAll);
  }

  isScripted(id: string): boolean {
    return this.#findScripted(id) !== undefined;
  }

  /** What the provider's agents run as. Nothing for one whose agents are scripted, or which the host no longer has. */
  findProgram(id: string): AgentProgram | undefined {
    if (this.#findScripted(id)) return undefined;
    const { extends: base = id, env = {}, command = findBuiltinCommand(base, env) } = this.#readOverride(id);
    return command && { command, env };
  }

  /** What an agent was made with, and what the host's configuration gives all agents of its provider. */
  addOwnOptions(id: string, { providerOptions, toolPolicy }: OwnOptions): OwnOptions {
    const { disallowedTools, params } = this.#readOverride(id);
    return { providerOptions: { ...params, ...providerOptions }, toolPolicy, disallowedTools };
  }

  /** Which of the host's own tools its configuration keeps from the provider's agents. */
  getToolsPolicy(id: string): NonNullable<ProviderOverride["ruvakTools"]> {
    return this.#readOverride(id).ruvakTools ?? {};
  }

  /** What keeps the provider's entry in the host's configuration from being read: then nothing that it forbids would hold. */
  findMistake(id: string): string | undefined {
    const [mistake] = this.#parseOverride(id).error?.issues ?? [];
    return (
      mistake &&
      `The host's configuration of this provider has a mistake in "${mistake.path.map(String).join(".")}". ${mistake.message}.`
    );
  }

  /** The model that the host's configuration has agents begin with. */
  findDefaultModel(id: string): string | undefined {
    const { models = [], additionalModels = [] } = this.#readOverride(id);
    return [...models, ...additionalModels].find(({ isDefault }) => isDefault)?.id;
  }

  /** The switches and choices that an agent on this model has, set as it is wished. */
  listFeatures(id: string, { cwd, model, featureValues }: FeatureContext): AgentFeature[] {
    const scripted = this.#findScripted(id);
    return setFeatures(scripted ? listScriptedFeatures(model) : this.getOffer(id, cwd).features, featureValues);
  }

  /** What a program's agents can be made with in a folder, as far as it is known. */
  getOffer(id: string, cwd?: string): ProviderOffer {
    return this.offers.get(id, cwd === undefined ? undefined : this.#findProject(cwd));
  }

  /** Of those that are new to a folder it says only that they are being looked at; an update follows. */
  snapshot(cwd?: string): ProvidersSnapshot {
    const definitions = this.#offered;
    const project = cwd === undefined ? undefined : this.#findProject(cwd);
    const isDemo = project !== undefined && this.isDemoProject?.(project);
    if (this.#offersScripts && !isDemo) definitions.push(...definitions.splice(0, 1));
    const known = this.#fetchedAt.get(cwd);
    const added = definitions.flatMap(({ id }) => (known?.has(id) ? [] : id));
    if (added.length > 0) void this.#look(cwd, added);
    for (const id of added) {
      if (this.offers.heardAt(id) === undefined && this.offers.failureOf(id) === undefined) void this.hear(id);
    }
    const fetchedAt = new Map([...(this.#fetchedAt.get(cwd) ?? [])].filter((entry) => entry[1] !== undefined));
    const orderOf = ({ id }: KnownProvider) => this.#readOverride(id).order ?? Infinity;
    const sorted = sortBy(definitions, [{ key: "order", direction: "asc" }], { order: orderOf });
    const entries = sorted.map((definition) => this.#describe(definition, fetchedAt.has(definition.id), cwd));
    // By it clients know, too, whether there are other commands than before.
    const commands = definitions.map(({ id }) => this.getOffer(id, cwd).commands);
    const hash = createHash("sha256")
      .update(JSON.stringify([entries, commands]))
      .digest("hex")
      .slice(0, 16);
    const heardAt = [...fetchedAt].map(([id, lookedAt]) => [id, this.offers.heardAt(id) ?? lookedAt]);
    return { cwd, entries, hash, fetchedAt: Object.fromEntries(heardAt) };
  }

  /** All that people can choose, as they were found last. */
  get known(): ProviderSnapshotEntry[] {
    return this.#offered.map((definition) => this.#describe(definition, true));
  }

  /** Which of them can be used, and what keeps the others. */
  get availability() {
    return this.known.map(({ provider, status, error }) => ({ provider, available: status === "ready", error }));
  }

  /** What is known of one provider, without having to look. Agents can run on one that is no longer offered. */
  get(id: string, cwd?: string): ProviderSnapshotEntry {
    const definition = this.#definitions.find((known) => known.id === id);
    if (!definition) throw new Error(`This host has no provider "${id}".`);
    return this.#describe(definition, true, cwd);
  }

  /** Looks at all of them again, or at some. Resolves when they have answered. */
  async refresh(cwd?: string, ids = this.#offered.map(({ id }) => id)): Promise<void> {
    const isFirst = !this.#fetchedAt.has(cwd);
    const looking = this.#look(cwd, ids);
    const hearing = ids.map((id) => this.hear(id));
    if (!isFirst) {
      for (const id of ids) {
        // Someone wants to try again.
        this.offers.noteFailure(id);
        this.#healed.add(id);
      }
      this.updates.call(cwd);
    }
    await Promise.all([looking, ...hearing]);
    this.updates.call(cwd);
  }

  /** Asks the program itself, if the provider has one and is switched on. */
  hear(id: string): Promise<void> {
    const known = this.#hearings.get(id);
    if (known) return known;
    if (!this.findProgram(id) || !this.get(id).enabled) return Promise.resolve();
    const hearing = this.#hearOffer(id).finally(() => this.#hearings.delete(id));
    this.#hearings.set(id, hearing);
    return hearing;
  }

  async #look(cwd: string | undefined, ids: readonly string[]): Promise<void> {
    const fetchedAt = this.#fetchedAt.get(cwd) ?? new Map<string, string | undefined>();
    this.#fetchedAt.set(cwd, fetchedAt);
    for (const id of ids) fetchedAt.set(id, undefined);
    await this.#pace.wait(lookTime);
    for (const id of ids) fetchedAt.set(id, this.#pace.now().toISOString());
    this.updates.call(cwd);
  }

  /** They ask no model, so they are of no use to people who work with this host. */
  get #offersScripts(): boolean {
    return this.#all || this.isDemoProject !== undefined;
  }

  get #offered(): KnownProvider[] {
    return this.#offersScripts ? this.#definitions : this.#definitions.slice(1);
  }

  /** The one that plays scripts under its own name comes first. */
  get #definitions(): KnownProvider[] {
    const builtin = AGENT_PROVIDER_DEFINITIONS.filter(({ id }) => !this.#scripted.some((known) => known.id === id));
    const [first, ...others] = this.#scripted;
    const known = [...(first ? [first] : []), ...builtin, ...others];
    const added = Object.keys(this.#config.value.providers).filter((id) => !known.some((one) => one.id === id));
    return [...known, ...added.map((id) => ({ id }))];
  }

  #findScripted(id: string): ScriptedProvider | undefined {
    const { extends: base = id } = this.#readOverride(id);
    return this.#scripted.find((known) => known.id === base);
  }

  #readOverride(id: string): ProviderOverride {
    return this.#parseOverride(id).data ?? {};
  }

  #parseOverride(id: string) {
    return ProviderOverrideSchema.safeParse(this.#config.value.providers[id] ?? {});
  }

  #describe(definition: KnownProvider, isKnown: boolean, cwd?: string): ProviderSnapshotEntry {
    const { id, label, description, enabledByDefault = true } = definition;
    const config = this.#config.value.providers[id] ?? {};
    const override = this.#readOverride(id);
    const scripted = this.#findScripted(id);
    const base = {
      provider: id,
      source: definition.modes ? ("builtin" as const) : ("custom" as const),
      enabled: config.enabled ?? enabledByDefault,
      label: override.label ?? label,
      description: override.description ?? description,
      iconSvg: scripted?.iconSvg,
    };
    if (!isKnown || scripted?.trouble === "loads for ever") return { ...base, status: "loading" };
    const problem = this.#findProblem(id, scripted);
    if (problem) return { ...base, ...problem };
    const offer = scripted ?? this.getOffer(id, cwd);
    const own = override.models ?? offer.models;
    // A person can add what the provider has come to offer itself.
    const added = (config.additionalModels ?? []).filter((model) => !own.some((other) => other.id === model.id));
    const models = [...own, ...added];
    const failure = this.offers.failureOf(id);
    return {
      ...base,
      // What is known stays on offer: what kept the program from answering may have passed.
      status: failure === undefined ? "ready" : "error",
      error: failure,
      models: models.map((model) => AgentModelDefinitionSchema.parse({ ...model, provider: id })),
      modes: [...offer.modes],
      defaultModeId: offer.defaultModeId,
    };
  }

  /** What keeps the provider from being used at all. */
  #findProblem(
    id: string,
    scripted: ScriptedProvider | undefined,
  ): { status: "unavailable" | "error"; error: string } | undefined {
    const mistake = this.findMistake(id);
    if (mistake) return { status: "error", error: mistake };
    if (scripted) {
      if (scripted.trouble !== "fails at first" || this.#healed.has(id)) return undefined;
      return { status: "error", error: "The provider did not answer within 10 seconds. Refresh it to try again." };
    }
    const program = this.findProgram(id);
    if (!program) return { status: "error", error: "The host's configuration does not say how to start its agents." };
    return findInstalled(program) ? undefined : { status: "unavailable", error: explainMissing(program) };
  }
}
