import type { SessionInfo } from "@agentclientprotocol/sdk";
import { toErrorMessage } from "../../../src/base/error-message.ts";
import type { AgentSnapshotPayload } from "../../../src/protocol/agent-records.ts";
import { ToolServer } from "../agent-tools/tool-server.ts";
import type { Providers } from "../agent-providers/providers.ts";
import { explainMissing, findInstalled } from "../agent-providers/agent-program.ts";
import type { Agents } from "../agents/agents.ts";
import { TurnFailure, type Script } from "../agents/turn.ts";
import type { DaemonConfig } from "../daemon-config.ts";
import type { Workspaces } from "../workspaces/workspaces.ts";
import { AgentSession, longestStop } from "./agent-session.ts";
import { listProgramSessions } from "./list-sessions.ts";
import { Replay } from "./replay.ts";

interface Neighbours {
  agents: Agents;
  providers: Providers;
  workspaces: Workspaces;
  config: DaemonConfig;
}

/** The agents that run as programs of this machine: each has a process of its own, from its first message on. */
export class AcpAgents {
  readonly #neighbours: Neighbours;
  readonly #sessions = new Map<string, AgentSession>();
  readonly #tools = new ToolServer();

  constructor(neighbours: Neighbours) {
    this.#neighbours = neighbours;
    neighbours.agents.directory.subscribe(({ id, entry }) => {
      if (!entry || entry.archivedAt) void this.#end(id);
    });
  }

  /** Hands whatever waits for the agent to its own program. */
  readonly play: Script = async (turn) => {
    const { agentId } = turn;
    turn.signal.addEventListener("abort", () => setTimeout(() => this.#giveUpStart(agentId), longestStop).unref());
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

  /** What the provider's program remembers, in these folders too. */
  listSessions(provider: string, folders: readonly string[]): Promise<SessionInfo[]> {
    const program = this.#neighbours.providers.findProgram(provider);
    return program ? listProgramSessions(program, folders) : Promise.resolve([]);
  }

  /** Has a new agent go on with a conversation that its program remembers, and writes down what was said in it. */
  async takeUp(id: string, sessionId: string): Promise<void> {
    const agent = this.#neighbours.agents.get(id);
    const { provider } = agent.snapshot;
    agent.change({ persistence: { provider, sessionId: id, nativeHandle: sessionId } });
    await this.#start(id, new Replay(agent)).ready;
  }

  async close(): Promise<void> {
    await Promise.all([...this.#sessions.keys()].map((id) => this.#end(id)));
    await this.#tools.close();
  }

  async #open(id: string): Promise<AgentSession> {
    const known = this.#sessions.get(id);
    const session = known && !known.hasEnded ? known : this.#start(id);
    await session.ready;
    return session;
  }

  #start(id: string, replay?: Replay): AgentSession {
    const { agents, providers, workspaces, config } = this.#neighbours;
    const agent = agents.get(id);
    const { provider, workspaceId, cwd } = agent.snapshot;
    const { env, systemPrompt = "" } = agent.equipment;
    const known = providers.findProgram(provider);
    if (!known) throw new TurnFailure(`This host no longer has the provider "${provider}".`);
    const program = { ...known, env: { ...known.env, ...env } };
    if (!findInstalled(program)) throw new TurnFailure(explainMissing(program), { code: "missing" });
    const folder = workspaces.directory.get(workspaceId ?? "")?.workspaceDirectory ?? cwd;
    const { offers } = providers;
    const tools = this.#tools;
    const session = new AgentSession({
      agent,
      goOn: (script) => agent.goOn(script),
      async offerTools() {
        const { mcp, browserTools } = config.value;
        if (!mcp.injectIntoAgents || !browserTools.enabled) return undefined;
        return tools.offer({ folder, useBrowser: (command) => agent.useBrowser(command) });
      },
      getInstructions: () => `${config.value.appendSystemPrompt}\n\n${systemPrompt}`,
      program,
      folder,
      learn: (offer) => offers.learn(provider, offer),
      getOffer: () => offers.get(provider),
      replay,
    });
    this.#sessions.set(id, session);
    session.ready.then(
      () => offers.noteFailure(provider),
      (error: unknown) => {
        // One that the host itself has ended says nothing about its provider.
        if (this.#sessions.get(id) === session) offers.noteFailure(provider, toErrorMessage(error));
      },
    );
    return session;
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
