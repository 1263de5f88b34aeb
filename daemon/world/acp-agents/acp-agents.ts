import type { SessionInfo } from "@agentclientprotocol/sdk";
import { toErrorMessage } from "../../../src/base/error-message.ts";
import { getParentAgentIdFromLabels } from "../../../src/protocol/agent-labels.ts";
import type { AgentSnapshotPayload } from "../../../src/protocol/agent-records.ts";
import { createAgentTools } from "../agent-tools/agent-tools.ts";
import { ToolServer, type ToolUser } from "../agent-tools/tool-server.ts";
import type { ProviderOffer } from "../agent-providers/provider-offers.ts";
import type { Providers } from "../agent-providers/providers.ts";
import { explainMissing, findInstalled } from "../agent-providers/agent-program.ts";
import type { Agent } from "../agents/agent.ts";
import type { Agents } from "../agents/agents.ts";
import { TurnFailure, type Script, type Turn } from "../agents/turn.ts";
import { isBlockedFolder } from "../checkouts/strangers-folders.ts";
import type { DaemonConfig } from "../daemon-config.ts";
import type { AgentSkills, InstalledSkill } from "../skills/agent-skills.ts";
import type { Setups } from "../workspaces/setups.ts";
import type { Workspaces } from "../workspaces/workspaces.ts";
import { AgentSession, longestStop } from "./agent-session.ts";
import { hearOffer } from "./hear-offer.ts";
import { listProgramSessions } from "./list-sessions.ts";
import { Replay } from "./replay.ts";
import { StrangersGuard } from "./strangers-guard.ts";

/** In milliseconds. Then its person hears why the agent has not begun. */
const longSetup = 3000;

interface Neighbours {
  agents: Agents;
  providers: Providers;
  workspaces: Workspaces;
  setups: Setups;
  config: DaemonConfig;
  skills: AgentSkills;
}

/** The agents that run as programs of this machine: each has a process of its own, from its first message on. */
export class AcpAgents {
  readonly #neighbours: Neighbours;
  readonly #sessions = new Map<string, AgentSession>();
  readonly #tools = new ToolServer();
  readonly #closing = new AbortController();
  readonly #guard: StrangersGuard;
  /** What can be typed after a slash to those that have run since the daemon's start. */
  readonly #commands = new Map<string, ProviderOffer["commands"]>();

  constructor(neighbours: Neighbours) {
    this.#neighbours = neighbours;
    this.#guard = new StrangersGuard(neighbours.setups);
    neighbours.agents.directory.subscribe(({ id, entry }) => {
      if (entry && !entry.archivedAt) return;
      this.#commands.delete(id);
      void this.#end(id);
    });
  }

  /** Hands whatever waits for the agent to its own program. */
  readonly play: Script = async (turn) => {
    const { agentId } = turn;
    turn.signal.addEventListener("abort", () => setTimeout(() => this.#giveUpStart(agentId), longestStop).unref());
    const agent = this.#neighbours.agents.get(agentId);
    const isAllowed = !isBlockedFolder(turn.cwd) || (await this.#guard.allows(this.#describeStart(agent), turn));
    // Else it would be told the same message at once again.
    if (!isAllowed) return agent.stop("Stopped by the user");
    if (!this.#sessions.has(agentId)) await this.#awaitSetup(turn);
    if (turn.signal.aborted) return;
    let session = await this.#open(agentId);
    await session.idle; // What was stopped may still be tidying up.
    if (turn.signal.aborted) return;
    if (session.hasEnded) session = await this.#open(agentId);
    if (!turn.signal.aborted) await session.prompt(turn);
  };

  /** Has a running agent take over what was chosen for it. One that does not run does so when it starts. */
  async applyChoice({ id }: AgentSnapshotPayload): Promise<void> {
    const session = this.#sessions.get(id);
    if (!session || session.hasEnded) return;
    await session.ready;
    await session.choose(this.#neighbours.agents.get(id).snapshot);
  }

  /** Has a provider's program say what its agents can be made with, in a folder that is no project's. */
  async hearOffer(provider: string, folder: string): Promise<void> {
    const { providers } = this.#neighbours;
    const program = providers.findProgram(provider);
    if (!program || !findInstalled(program) || this.#closing.signal.aborted) return;
    const { offers } = providers;
    try {
      offers.learn(provider, await hearOffer(program, folder, offers.get(provider), this.#closing.signal));
      offers.noteFailure(provider);
    } catch (error) {
      if (!this.#closing.signal.aborted) offers.noteFailure(provider, toErrorMessage(error));
    }
  }

  /** The agent's own, once it has told them. */
  findCommands(id: string): ProviderOffer["commands"] | undefined {
    return this.#commands.get(id);
  }

  /** What the provider's program remembers, in these folders too. */
  listSessions(provider: string, folders: readonly string[]): Promise<SessionInfo[]> {
    const program = this.#neighbours.providers.findProgram(provider);
    return program ? listProgramSessions(program, folders) : Promise.resolve([]);
  }

  /** Has a new agent go on with a conversation that its program remembers, and writes down what was said in it. */
  async takeUp(id: string, sessionId: string): Promise<void> {
    const agent = this.#neighbours.agents.get(id);
    const { provider } = agent.snapshot;
    agent.change({ persistence: { provider, sessionId, nativeHandle: sessionId } });
    await this.#start(id, new Replay(agent)).ready;
  }

  /** Starts its program anew, with the conversation. One that does not run is started by the next message. */
  async reload(id: string): Promise<void> {
    const session = this.#sessions.get(id);
    if (!session || session.hasEnded) return;
    if (this.#neighbours.agents.get(id).snapshot.activeTurn)
      throw new Error("The agent is at work. Wait until it is done, or stop it first.");
    await session.ready;
    if (!session.canResume) throw new Error("This agent would forget the conversation, so it goes on as it is.");
    await this.#end(id);
    await this.#open(id);
  }

  async close(): Promise<void> {
    this.#closing.abort();
    await Promise.all([...this.#sessions.keys()].map((id) => this.#end(id)));
    await this.#tools.close();
  }

  /** Before the program has started: it would find none of the project's libraries. */
  async #awaitSetup({ agentId, id: turnId, signal }: Turn): Promise<void> {
    const agent = this.#neighbours.agents.get(agentId);
    const notice = setTimeout(() => {
      const message = "The agent begins as soon as the setup of this workspace is done.";
      agent.note({ type: "notification", level: "info", message }, turnId);
    }, longSetup);
    await this.#neighbours.setups.settle(agent.snapshot.workspaceId ?? "", signal);
    clearTimeout(notice);
  }

  async #open(id: string): Promise<AgentSession> {
    const known = this.#sessions.get(id);
    const session = known && !known.hasEnded ? known : this.#start(id);
    await session.ready;
    return session;
  }

  #start(id: string, replay?: Replay): AgentSession {
    const { agents, providers, workspaces, setups, config, skills } = this.#neighbours;
    const agent = agents.get(id);
    const { provider, workspaceId, cwd } = agent.snapshot;
    const { env: _env, systemPrompt = "", ...equipment } = agent.equipment;
    const { program, settingSources, notice } = this.#guard.prepare(this.#describeStart(agent));
    // Where nobody has chosen a mode, Claude takes the one that the folder's settings name, also if these don't count.
    if (settingSources && !agent.snapshot.currentModeId) agent.change({ currentModeId: "default" });
    const folder = workspaces.directory.get(workspaceId ?? "")?.workspaceDirectory ?? cwd;
    const { offers } = providers;
    const project = workspaces.findProject(cwd) ?? cwd;
    const tools = this.#tools;
    const session = new AgentSession({
      agent,
      goOn: (script) => agent.goOn(script),
      async offerTools(key) {
        const { mcp, browserTools } = config.value;
        const { enabled = true, disabledTools = [] } = providers.getToolsPolicy(provider);
        if (!mcp.injectIntoAgents || !enabled) return undefined;
        // Those that work for it have nobody work for them, so that there is an end to it.
        const isForOther = getParentAgentIdFromLabels(agent.snapshot.labels) !== null;
        if (isForOther && !browserTools.enabled) return undefined;
        const user: ToolUser = {
          folder,
          disabledTools,
          useBrowser: browserTools.enabled ? (command) => agent.useBrowser(command) : undefined,
          useAgents: isForOther ? undefined : createAgentTools(agents, id),
        };
        return tools.offer(user, key);
      },
      getBriefing: () =>
        [
          config.value.appendSystemPrompt,
          systemPrompt,
          describeSkills(skills.installed),
          setups.describeTrouble(workspaceId ?? ""),
        ]
          .map((part) => part.trim())
          .filter(Boolean)
          .join("\n\n"),
      skills,
      equipment: { ...equipment, ...providers.addOwnOptions(provider, equipment) },
      program,
      settingSources,
      folder,
      learn: (offer) => {
        if (offer.commands) this.#commands.set(id, offer.commands);
        const { defaultModeId: _mode, ...others } = offer;
        offers.learn(provider, settingSources ? others : offer, project);
      },
      getOffer: () => offers.get(provider, project),
      replay,
    });
    this.#sessions.set(id, session);
    session.ready.then(
      () => {
        offers.noteFailure(provider);
        if (notice) noteOnce(agent, notice);
      },
      () => {
        // One that the host itself has ended says nothing about its provider. Of the others it may be the folder or the
        // conversation that is at fault, so the program is asked outside of both.
        if (this.#sessions.get(id) === session) void providers.hear(provider);
      },
    );
    return session;
  }

  /** Fails with what a person can do where the agent has no program. */
  #describeStart({ snapshot, equipment }: Agent) {
    const { providers } = this.#neighbours;
    const { provider } = snapshot;
    const mistake = providers.findMistake(provider);
    if (mistake) throw new TurnFailure(mistake);
    const known = providers.findProgram(provider);
    if (!known) throw new TurnFailure(`This host no longer has the provider "${provider}".`);
    const program = { ...known, env: { ...known.env, ...equipment.env } };
    if (!findInstalled(program)) throw new TurnFailure(explainMissing(program), { code: "missing" });
    return { agent: snapshot, program, name: providers.get(provider).label ?? provider };
  }

  /** A program that was stopped before it has said a word may never say one. The next message starts it anew. */
  #giveUpStart(id: string): void {
    const session = this.#sessions.get(id);
    const isWanted = this.#neighbours.agents.directory.get(id)?.activeTurn;
    if (session?.isStarting && !isWanted) void this.#end(id);
  }

  async #end(id: string): Promise<void> {
    const session = this.#sessions.get(id);
    this.#sessions.delete(id);
    await session?.close();
  }
}

/** Whatever starts its program anew, its conversation says this once. */
function noteOnce(agent: Agent, message: string): void {
  if (agent.timeline.entries.some(({ item }) => item.type === "notification" && item.message === message)) return;
  agent.note({ type: "notification", level: "info", message }, agent.snapshot.activeTurn?.turnId);
}

function describeSkills(skills: readonly InstalledSkill[]): string {
  if (skills.length === 0) return "";
  const lines = skills.map(({ name, description, path }) => `- ${name}: ${description} (${path})`);
  return ["This host has skills for you. When one fits your task, read its file first, and follow it:", ...lines].join(
    "\n",
  );
}
