import { mkdir, readdir, rm, rmdir } from "node:fs/promises";
import { join } from "node:path";
import { Listeners } from "../../../src/base/listeners.ts";
import { getParentAgentIdFromLabels } from "../../../src/protocol/agent-labels.ts";
import type { AgentAttentionReason, AgentSnapshotPayload } from "../../../src/protocol/agent-records.ts";
import type { BrowserHosts } from "../browser-hosts.ts";
import { Directory } from "../directory.ts";
import type { Presence } from "../presence.ts";
import type { Providers } from "../agent-providers/providers.ts";
import { mayTakeOptions, refuseOptions } from "../agent-providers/tool-rules.ts";
import { AgentRecord, type AgentFile, type AgentNews } from "./agent-record.ts";
import { Agent, type ChooseScript } from "./agent.ts";
import { describeNewAgent, type NewAgent } from "./new-agent.ts";
import type { Pace } from "./pace.ts";
import { SharedChoices } from "./shared-choices.ts";

interface AgentsOptions {
  /** Each agent has a folder of its own in it. */
  folder: string;
  serverId: string;
  pace: Pace;
  providers: Providers;
  browserHosts: BrowserHosts;
  presence: Presence;
  chooseScript: ChooseScript;
  /** False for a workspace that is put away: nobody would see an agent that begins there. */
  isOpen: (workspaceId: string) => boolean;
  /** When the machine last went down while the daemon was at work; 0 when it never did. */
  lostPowerAt: number;
}

/** All agents of the host, archived ones too. */
export class Agents {
  readonly directory = new Directory<AgentSnapshotPayload>();
  readonly news = new Listeners<AgentNews & { agentId: string }>();
  /** Imports that are under way, by the id of the conversation: several requests for one share its agent. */
  readonly imports = new Map<string, Promise<Agent>>();
  /** The ids of those whose files could not be read at this start. Somebody may mend them: they are not gone. */
  readonly unreadable = new Set<string>();
  readonly #options: AgentsOptions;
  readonly #agents = new Map<string, Agent>();

  static async open(options: AgentsOptions): Promise<Agents> {
    const agents = new Agents(options);
    await mkdir(options.folder, { recursive: true });
    const folders = (await readdir(options.folder, { withFileTypes: true })).filter((entry) => entry.isDirectory());
    const choices = new SharedChoices();
    // One after the other: a process may have only so many open files.
    for (const { name } of folders) {
      try {
        const file = await AgentRecord.readFile(join(options.folder, name));
        if (!file) {
          // The daemon has ended before it was more than that. A folder with anything in it stays.
          await rmdir(join(options.folder, name)).catch(() => agents.unreadable.add(name));
          continue;
        }
        const agent = choices.share(file.agent);
        agents.#add(await agents.#open({ ...file, agent }, options.pace));
      } catch (error) {
        // One damaged agent must not keep the others from starting. Its files stay, and are tried again at the next
        // start.
        agents.unreadable.add(name);
        console.error(`[Agents] The agent in ${join(options.folder, name)} can't be opened:`, error);
      }
    }
    return agents;
  }

  private constructor(options: AgentsOptions) {
    this.#options = options;
  }

  /** Throws when there is no such agent. */
  get(id: string): Agent {
    const agent = this.#agents.get(id);
    if (!agent) throw new Error("This host has no such agent.");
    return agent;
  }

  /** The one that was made under this key, if there is any. */
  findMade(creationKey: string | undefined): Agent | undefined {
    return creationKey === undefined ? undefined : this.all.find((agent) => agent.creationKey === creationKey);
  }

  get all(): Agent[] {
    return [...this.#agents.values()];
  }

  /** Resolves when the agent is there to stay. */
  async create(wanted: NewAgent, pace = this.#options.pace): Promise<Agent> {
    if (this.#agents.has(wanted.id)) throw new Error("There is an agent with this id already.");
    const { providers } = this.#options;
    const { provider: providerId, cwd } = wanted.config;
    const provider = providers.get(providerId, cwd);
    if (!provider.enabled) throw new Error(`${provider.label ?? providerId} is switched off in this host's settings.`);
    // Also after a failure they are known: whether its reason has passed, only a new agent can tell.
    if (!provider.modes) throw new Error(provider.error ?? "The provider is not available.");
    const features = providers.listFeatures(providerId, wanted.config);
    const program = providers.findProgram(providerId);
    const ways = { features, isScripted: !program };
    const model = wanted.config.model || providers.findDefaultModel(providerId);
    const agent = describeNewAgent({ ...wanted, config: { ...wanted.config, model } }, provider, ways, pace.now());
    const { systemPrompt, mcpServers, providerOptions, toolPolicy } = wanted.config;
    const ownOptions = providers.addOwnOptions(providerId, wanted.config);
    const refusal = program && !mayTakeOptions(program) && refuseOptions(ownOptions);
    if (refusal) throw new Error(refusal);
    const equipment = { env: wanted.env, systemPrompt, mcpServers, providerOptions, toolPolicy };
    const { isScripted } = ways;
    const file = { agent, subagents: [], changedFiles: [], creationKey: wanted.creationKey, equipment, isScripted };
    const made = await this.#open(file, pace);
    await made.timeline.prepare(); // So that its file is there from the beginning.
    await made.write();
    // Only now, since it can be put away at any time until the agent counts as one of its own.
    if (wanted.workspaceId && !this.#options.isOpen(wanted.workspaceId)) {
      await rm(join(this.#options.folder, made.id), { recursive: true });
      throw new Error("This workspace was being archived, so no agent began there.");
    }
    this.#add(made);
    return made;
  }

  /** Resolves when the agent has ended its turn or waits for a person: with false if that takes too long. */
  whenSettled(id: string, timeoutMs?: number): Promise<boolean> {
    return this.#when(id, (agent) => !agent?.activeTurn || agent.pendingPermissions.length > 0, timeoutMs);
  }

  /** Resolves when the agent has ended its turn, also one in which it waits for a person. */
  async whenDone(id: string): Promise<void> {
    await this.#when(id, (agent) => !agent?.activeTurn);
  }

  #when(id: string, isSo: (agent?: AgentSnapshotPayload) => boolean, timeoutMs?: number): Promise<boolean> {
    if (isSo(this.directory.get(id))) return Promise.resolve(true);
    return new Promise((resolve) => {
      const end = (inTime: boolean) => {
        stop();
        clearTimeout(timer);
        resolve(inTime);
      };
      const stop = this.directory.subscribe((change) => {
        if (change.id === id && isSo(change.entry)) end(true);
      });
      const timer = timeoutMs === undefined ? undefined : setTimeout(end, timeoutMs, false);
    });
  }

  async delete(id: string): Promise<void> {
    const agent = this.get(id);
    agent.cancel("The agent was deleted");
    this.#agents.delete(id);
    this.directory.delete(id);
    await agent.halt();
    await rm(join(this.#options.folder, id), { recursive: true });
  }

  /** Stops them all with those that work for them, and puts them away; or none, where the disk is full. */
  async archive(agents: readonly Agent[], archivedAt: string): Promise<void> {
    // Nobody would see these any more: they stand with the agent that has started them.
    const helpers = this.startedBy(new Set(agents.map(({ id }) => id)));
    const all = [...new Set([...agents, ...helpers])];
    await Promise.all(all.map((agent) => agent.write()));
    await Promise.all(all.map((agent) => agent.archive(archivedAt)));
  }

  /** Those that one of these agents has started, without the archived ones. */
  startedBy(parentIds: ReadonlySet<string>): Agent[] {
    return this.all.filter(
      ({ snapshot: { labels, archivedAt } }) => !archivedAt && parentIds.has(getParentAgentIdFromLabels(labels) ?? ""),
    );
  }

  /** The archived ones too. */
  inWorkspace(workspaceId: string): Agent[] {
    return this.all.filter(({ snapshot }) => snapshot.workspaceId === workspaceId);
  }

  /** Tells clients of a workspace's agents again: their place has changed. */
  republish(workspaceId: string): void {
    for (const { id, snapshot } of this.inWorkspace(workspaceId)) this.directory.set(id, snapshot);
  }

  /** Has them all stop, and resolves when the disk has everything. */
  async close(): Promise<void> {
    await Promise.all(this.all.map((agent) => agent.halt()));
  }

  async #open(file: AgentFile, pace: Pace): Promise<Agent> {
    const { folder, serverId, browserHosts, presence, chooseScript, lostPowerAt } = this.#options;
    const { id } = file.agent;
    const host = {
      serverId,
      pace,
      browserHosts,
      isRead: (reason: AgentAttentionReason) =>
        presence.isRead(id) || (reason !== "permission" && this.#isForOther(id)),
      folder: join(folder, id),
      lostPowerAt,
      changed: (agent: AgentSnapshotPayload) => this.#agents.has(id) && this.directory.set(id, agent),
      tell: (news: AgentNews) => this.news.call({ agentId: id, ...news }),
    };
    return Agent.open(host, file, chooseScript);
  }

  /** Whether an agent that is at work has started it, and so hears what comes of it. */
  #isForOther(id: string): boolean {
    const parentId = getParentAgentIdFromLabels(this.directory.get(id)?.labels);
    return parentId !== null && Boolean(this.directory.get(parentId)?.activeTurn);
  }

  #add(agent: Agent): void {
    this.#agents.set(agent.id, agent);
    this.directory.set(agent.id, agent.snapshot);
  }
}
