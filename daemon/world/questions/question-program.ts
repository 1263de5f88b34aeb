import { client, type ClientConnection, type SessionNotification } from "@agentclientprotocol/sdk";
import { createDeferred } from "../../../src/base/deferred.ts";
import type { MetadataGenerationProvider } from "../../../src/protocol/daemon-config.ts";
import { AgentProcess } from "../acp-agents/agent-process.ts";
import { describeAnswer } from "../acp-agents/describe-failure.ts";
import { describeChoice, findModelOption, listValues, readOptions } from "../acp-agents/describe-options.ts";
import { dropSession } from "../acp-agents/drop-session.ts";
import { introduce } from "../acp-agents/introduce.ts";
import { SessionSettings } from "../acp-agents/session-settings.ts";
import type { AgentProgram } from "../agent-providers/agent-program.ts";
import type { AgentWay } from "./agent-ways/agent-way.ts";

/** In characters. No text that is asked for comes near it, and one that never ends would fill the memory. */
const longestAnswer = 200_000;

type Choice = Pick<MetadataGenerationProvider, "model" | "thinkingOptionId">;

const hasUsedTool = "It has used a tool, though it was only to answer.";

/** One question, and what has come back so far. */
interface Turn {
  words: string;
  fail: (error: Error) => void;
}

/** A running program that answers questions, each in a session of its own that knows nothing of the others. */
export class QuestionProgram {
  readonly #folder: string;
  readonly #way: AgentWay;
  readonly #process: AgentProcess;
  readonly #connection: ClientConnection;
  readonly #facts: ReturnType<typeof introduce>;
  readonly #smallModel: Promise<string | undefined>;
  /** By session. */
  readonly #turns = new Map<string, Turn>();
  /** Why the host itself has ended it. */
  #reason: Error | undefined;

  constructor(program: AgentProgram, way: AgentWay, folder: string) {
    this.#folder = folder;
    this.#way = way;
    this.#process = new AgentProcess(program, folder);
    this.#connection = client({ name: "ruvak" })
      .onNotification("session/update", ({ params }) => this.#hear(params))
      .onRequest("session/request_permission", () => {
        this.#giveUp(hasUsedTool);
        return { outcome: { outcome: "cancelled" } };
      })
      .connect(this.#process.stream);
    this.#facts = introduce(this.#connection, {});
    this.#facts.catch(() => {}); // Whoever asks gets the error.
    this.#smallModel = way.findSmallModel?.(program) ?? Promise.resolve(undefined);
  }

  get hasEnded(): boolean {
    return this.#reason !== undefined || this.#connection.signal.aborted;
  }

  /** What the agent has said. Fails when it has used a tool: what it has read by that must not get out. */
  async ask(text: string, choice: Choice, signal: AbortSignal): Promise<string> {
    try {
      return await this.#ask(text, choice, signal);
    } catch (error) {
      if (this.#reason) throw this.#reason;
      const reason = this.hasEnded ? await this.#process.explainEnd() : describeAnswer(error);
      throw new Error(reason, { cause: error });
    }
  }

  async end(): Promise<void> {
    await this.#process.end();
    this.#connection.close();
  }

  async #ask(text: string, choice: Choice, signal: AbortSignal): Promise<string> {
    const { agent } = this.#connection;
    const { agentCapabilities } = await this.#facts;
    const { sessionId, ...options } = await agent.request("session/new", {
      cwd: this.#folder,
      mcpServers: [],
      ...(this.#way.meta && { _meta: this.#way.meta }),
    });
    const { promise: failed, reject: fail } = createDeferred<never>();
    const turn: Turn = { words: "", fail };
    const stop = () => void agent.notify("session/cancel", { sessionId }).catch(() => {}); // Then it has ended already.
    this.#turns.set(sessionId, turn);
    signal.addEventListener("abort", stop);
    try {
      await this.#choose(new SessionSettings(this.#connection, sessionId, readOptions(options)), choice);
      signal.throwIfAborted(); // It has taken long to start, and nobody waits for it any more.
      const prompt = agent.request("session/prompt", { sessionId, prompt: [{ type: "text", text }] });
      const { stopReason } = await Promise.race([prompt, failed]);
      if (this.#reason) throw this.#reason;
      if (stopReason !== "end_turn") throw new Error(`It has stopped with "${stopReason}".`);
      return turn.words;
    } finally {
      signal.removeEventListener("abort", stop);
      this.#turns.delete(sessionId);
      void dropSession(this.#connection, sessionId, agentCapabilities);
    }
  }

  #hear({ sessionId, update }: SessionNotification): void {
    const turn = this.#turns.get(sessionId);
    if (!turn) return;
    // Many tools ask nobody, so that only the program's end keeps it from going on with them.
    if (update.sessionUpdate === "tool_call") this.#giveUp(hasUsedTool);
    if (update.sessionUpdate === "agent_message_chunk" && update.content.type === "text") {
      turn.words += update.content.text;
      if (turn.words.length > longestAnswer) this.#giveUp("It doesn't come to an end.");
    }
  }

  #giveUp(reason: string): void {
    this.#reason ??= new Error(reason);
    for (const turn of this.#turns.values()) turn.fail(this.#reason);
    void this.end();
  }

  async #choose(settings: SessionSettings, { model, thinkingOptionId }: Choice): Promise<void> {
    const { availableModes } = describeChoice(settings.options);
    const mode = this.#way.modes?.find((wanted) => availableModes.some(({ id }) => id === wanted));
    if (mode) await settings.setMode(mode);

    const small = await this.#smallModel;
    const offered = findModelOption(settings.options);
    const isSmallOffered = offered && listValues(offered).some(({ value }) => value === small);
    const modelId = model ?? (isSmallOffered ? small : undefined);
    if (modelId) await settings.setModel(modelId);
    await settings.setThinking(thinkingOptionId);
  }
}
