import {
  client,
  RequestError,
  type AgentCapabilities,
  type AuthMethod,
  type ClientConnection,
  type LoadSessionResponse,
  type McpServer,
  type PromptResponse,
  type RequestPermissionRequest,
  type RequestPermissionResponse,
  type SessionConfigOption,
  type SetSessionConfigOptionRequest,
  type SessionUpdate,
  type StopReason,
} from "@agentclientprotocol/sdk";
import type { AgentSnapshotPayload, AgentUsage } from "../../../src/protocol/agent-records.ts";
import { writeCommandLine, type AgentProgram } from "../agent-providers/agent-program.ts";
import type { ProviderOffer } from "../agent-providers/provider-offers.ts";
import type { AgentRecord } from "../agents/agent-record.ts";
import { TurnFailure, TurnStopped, type Turn } from "../agents/turn.ts";
import type { Prompt } from "../agents/unheard-prompts.ts";
import { AgentProcess } from "./agent-process.ts";
import {
  describeChoice,
  describeOffer,
  findModelOption,
  findModeOption,
  findThinkingOption,
  learnThinking,
  listValues,
  type SessionOptions,
} from "./describe-options.ts";
import { describePrompt } from "./describe-prompt.ts";
import { describeAnswer, describeLogin, isLoginWanted } from "./describe-failure.ts";
import { introduce, isGemini } from "./introduce.ts";
import { findReason, readLastLines } from "./last-words.ts";
import { readModels } from "./older-models.ts";
import { OpenPrompts } from "./open-prompts.ts";
import { chooseOption, describePermission } from "./permissions.ts";
import type { Replay } from "./replay.ts";
import { TurnReports } from "./turn-reports.ts";
import { WorkspaceAccess } from "./workspace-access.ts";

/** In milliseconds. The first start may have to fetch the program. */
const longestStart = 180_000;
/** In milliseconds. Then its person hears that it has not started yet. */
const longStart = 15_000;
/** In milliseconds: how long an agent may take to stop when it is told to. */
export const longestStop = 5000;

/** What it hears in mid-turn, and does not take. */
const refusedNotice = "The agent takes no message while it is at work. It gets this one when it is done.";

export interface SessionHost {
  agent: AgentRecord;
  /** For when it speaks up again after its turn seemed to be over: begins a new one. */
  goOn: (script: (turn: Turn) => Promise<void>) => void;
  program: AgentProgram;
  /** The address of the host's own tools, where its settings give them to agents. */
  offerTools: () => Promise<{ url: string; end: () => void } | undefined>;
  /** What a new conversation begins with, from the host's settings and from whoever made the agent; may be empty. */
  getInstructions: () => string;
  /** Of the workspace: the agent gets nothing from outside of it. */
  folder: string;
  learn: (offer: Partial<ProviderOffer>) => void;
  /** What was learned so far. */
  getOffer: () => ProviderOffer;
  /** For a conversation that the host doesn't have yet: writes down what the agent plays back of it. */
  replay?: Replay | undefined;
}

const unusualEnds: Partial<Record<StopReason, string>> = {
  max_tokens: "The agent stopped: the answer had become too long.",
  max_turn_requests: "The agent stopped: it had asked its model as often as it may in one turn.",
  refusal: "The agent refused to go on.",
};

/** One conversation with one running program. */
export class AgentSession {
  /** Fails with a `TurnFailure` that says what a person can do. */
  readonly ready: Promise<void>;
  readonly #host: SessionHost;
  readonly #process: AgentProcess;
  readonly #connection: ClientConnection;
  readonly #access: WorkspaceAccess;
  #sessionId = "";
  #mcpServers: McpServer[] = [];
  #endTools = () => {};
  /** Go along with the first prompt of a new conversation. */
  #instructions = "";
  #capabilities: AgentCapabilities = {};
  #readsPlainAddresses = false;
  #options: SessionOptions = {};
  #usage: AgentUsage = {};
  /** The person has refused what was asked last. */
  #isRefused = false;
  #authMethods: readonly AuthMethod[] = [];
  /** Of the turn that the agent is at. */
  #reports: TurnReports | undefined;
  readonly #prompts = new OpenPrompts(() => this.#host.agent.snapshot.pendingPermissions.length > 0);
  /** Resolves when no prompt is under way. */
  #idle = Promise.resolve();
  #isStarting = true;
  #isClosing = false;
  /** Why the host itself has ended it. */
  #reason: unknown;

  constructor(host: SessionHost) {
    this.#host = host;
    this.#process = new AgentProcess(host.program, host.agent.snapshot.cwd);
    this.#access = new WorkspaceAccess(host.folder, (id) => this.#reports?.refreshTerminal(id));
    this.#connection = this.#connect();
    this.ready = this.#start();
    this.ready.catch(() => {}); // Those who await it get the error.
  }

  get isStarting(): boolean {
    return this.#isStarting;
  }

  get hasEnded(): boolean {
    return this.#connection.signal.aborted;
  }

  /** Resolves when the agent can take a prompt, or has ended. */
  get idle(): Promise<void> {
    return this.#idle;
  }

  /**
   * Resolves when the agent has done what it could, also with what it was told meanwhile. The turn is told everything as
   * it comes.
   */
  async prompt(turn: Turn): Promise<void> {
    this.#prompts.begin();
    const working = this.#work(turn);
    const prompts = turn.waiting;
    for (const prompt of prompts) turn.noteHeard(prompt);
    let isTakenUp = false;
    this.#prompts.add(this.#send(turn, prompts), {
      heard: () => {
        isTakenUp = true;
      },
      refused: () => {
        if (!isTakenUp && !turn.signal.aborted) this.#takeBack(turn, prompts);
      },
    });
    turn.listen((next) => this.#sendMeanwhile(turn, next));
    await working;
  }

  /** Has the agent take over what was chosen for it, as far as it offers that. */
  async choose(wish: Pick<AgentSnapshotPayload, "model" | "currentModeId" | "thinkingOptionId" | "features">) {
    try {
      if (this.#options.models) await this.#setModel(wish.model);
      else await this.#set(findModelOption(this.#options), wish.model);
      await this.#set(findThinkingOption(this.#options), wish.thinkingOptionId);
      await this.#set(findModeOption(this.#options), wish.currentModeId);
      await this.#setMode(wish.currentModeId);
      for (const { id, value } of wish.features ?? []) {
        await this.#set(
          this.#options.configOptions?.find((option) => option.id === id),
          value,
        );
      }
    } finally {
      this.#publishChoice();
    }
  }

  /** Ends the program, with all that it has started. */
  async close(reason?: unknown): Promise<void> {
    this.#isClosing = true;
    this.#reason ??= reason;
    this.#endTools();
    await Promise.all([this.#process.end(), this.#access.close()]);
    this.#connection.close();
  }

  #connect(): ClientConnection {
    const access = this.#access;
    return client({ name: "ruvak" })
      .onNotification("session/update", ({ params }) => this.#hear(params.update))
      .onRequest("session/request_permission", ({ params }) => this.#ask(params))
      .onRequest("fs/read_text_file", async ({ params }) => ({ content: await access.read(params) }))
      .onRequest("fs/write_text_file", ({ params }) => access.write(params, this.#getTurn()))
      .onRequest("terminal/create", async ({ params }) => {
        this.#getTurn();
        return { terminalId: await access.startTerminal(params, this.#host.agent.snapshot.cwd) };
      })
      .onRequest("terminal/output", ({ params }) => access.getTerminal(params.terminalId).read())
      .onRequest("terminal/wait_for_exit", ({ params }) => access.getTerminal(params.terminalId).ended)
      .onRequest("terminal/kill", ({ params }) => access.getTerminal(params.terminalId).kill())
      .onRequest("terminal/release", ({ params }) => access.releaseTerminal(params.terminalId))
      .connect(this.#process.stream);
  }

  async #start(): Promise<void> {
    const line = writeCommandLine(this.#host.program.command);
    const tooLong = new TurnFailure(
      `The agent's program was started, but did not answer. Is its command right? ${line}`,
    );
    const timer = setTimeout(() => void this.close(tooLong), longestStart);
    const notice = setTimeout(() => this.#tellOfLongStart(line), longStart);
    try {
      await this.#initialize();
      await this.#begin();
      await this.choose(this.#host.agent.snapshot);
    } catch (error) {
      const failure = await this.#explain(error);
      await this.close();
      throw failure;
    } finally {
      clearTimeout(timer);
      clearTimeout(notice);
      this.#isStarting = false;
    }
  }

  #tellOfLongStart(line: string): void {
    const { agent } = this.#host;
    const lastLines = readLastLines(this.#process.errorOutput);
    const message = `The agent's program has not answered yet. If this is not the right command, stop it: ${line}`;
    agent.note(
      { type: "notification", level: "warning", message: lastLines ? `${message}\n\n${lastLines}` : message },
      agent.snapshot.activeTurn?.turnId,
    );
  }

  async #initialize(): Promise<void> {
    const facts = await introduce(this.#connection);
    this.#capabilities = facts.agentCapabilities ?? {};
    this.#authMethods = facts.authMethods ?? [];
    this.#readsPlainAddresses = isGemini(facts);
    const tools = this.#capabilities.mcpCapabilities?.http ? await this.#host.offerTools() : undefined;
    if (!tools) return;
    this.#endTools = tools.end;
    this.#mcpServers = [{ type: "http", name: "ruvak", url: tools.url, headers: [] }];
  }

  /** Takes the conversation up again where the agent can, and begins a new one elsewhere. */
  async #begin(): Promise<void> {
    const { agent, replay } = this.#host;
    const { cwd, persistence, provider } = agent.snapshot;
    const known = persistence?.nativeHandle;
    if (known !== undefined && (await this.#resume(known, cwd))) return;
    if (replay) throw new Error("The agent can't take this conversation up again.");
    const { sessionId, ...answer } = await this.#connection.agent.request("session/new", {
      cwd,
      mcpServers: this.#mcpServers,
    });
    this.#sessionId = sessionId;
    this.#instructions = this.#host.getInstructions().trim();
    this.#options = { ...answer, models: readModels(answer) };
    this.#host.learn(describeOffer(this.#options, this.#host.getOffer()));
    agent.change({ persistence: { provider, sessionId: agent.id, nativeHandle: sessionId } });
    if (known === undefined) return;
    const message = "The agent could not take this conversation up again. It knows nothing of what was said above.";
    agent.record({ type: "notification", level: "warning", message });
  }

  async #resume(sessionId: string, cwd: string): Promise<boolean> {
    const { sessionCapabilities, loadSession } = this.#capabilities;
    const { replay } = this.#host;
    const playsBack = loadSession && (replay || !sessionCapabilities?.resume);
    const way = playsBack ? "session/load" : sessionCapabilities?.resume ? "session/resume" : undefined;
    if (!way) return false;
    try {
      const params = { sessionId, cwd, mcpServers: this.#mcpServers };
      const answer: LoadSessionResponse = await this.#connection.agent.request(way, params);
      this.#options = { ...answer, models: readModels(answer) };
    } catch (error) {
      if (this.hasEnded || isLoginWanted(error)) throw error;
      return false; // It has forgotten the session.
    }
    this.#sessionId = sessionId;
    // What is chosen in it need not be what new ones begin with, but is better than nothing.
    const { getOffer, learn } = this.#host;
    const known = getOffer();
    if (known.models.length + known.modes.length === 0) learn(describeOffer(this.#options, known));
    replay?.end();
    this.#host.replay = undefined;
    return true;
  }

  /** For what a person says while the agent is at work. */
  #sendMeanwhile(turn: Turn, prompt: Prompt): void {
    turn.noteSent(prompt);
    this.#prompts.add(this.#send(turn, [prompt]), {
      heard: () => turn.noteHeard(prompt),
      refused: () => {
        if (!turn.signal.aborted && turn.postpone(prompt)) this.#tellOfDelay(turn);
      },
    });
    void this.#whenRead().then(() => turn.noteArrived(prompt));
  }

  /** For what the agent has dropped for a later message, before it had begun with it. */
  #takeBack(turn: Turn, prompts: readonly Prompt[]): void {
    try {
      for (const prompt of prompts) this.#host.agent.unheard.add(prompt);
      this.#tellOfDelay(turn);
    } catch (error) {
      void this.close(error);
    }
  }

  /** The agent hears the rest when it is done. */
  #tellOfDelay(turn: Turn): void {
    turn.listen(undefined);
    this.#host.agent.note({ type: "notification", level: "info", message: refusedNotice }, turn.id);
  }

  /**
   * Resolves when the agent has read all that it was sent, which any answer shows. What comes until then may have been on
   * its way before. Agents that can't be asked something harmless are taken to read at once.
   */
  async #whenRead(): Promise<void> {
    if (!this.#capabilities.sessionCapabilities?.list) return;
    const { cwd } = this.#host.agent.snapshot;
    await this.#connection.agent.request("session/list", { cwd }).catch(() => {});
  }

  /** Several prompts go as one, so that none of them interrupts another. */
  async #send(turn: Turn, prompts: readonly Prompt[]): Promise<PromptResponse> {
    const { promptCapabilities = {} } = this.#capabilities;
    if (prompts.some(({ images }) => images?.length) && !promptCapabilities.image) {
      const message = "This agent can't see pictures.";
      this.#host.agent.note({ type: "notification", level: "warning", message }, turn.id);
    }
    const attachments = prompts.flatMap((prompt) => prompt.attachments ?? []);
    this.#access.give(attachments.flatMap((file) => (file.type === "uploaded_file" ? file.path : [])));
    const reader = { ...promptCapabilities, readsPlainAddresses: this.#readsPlainAddresses };
    const blocks = prompts.flatMap((prompt) => describePrompt(prompt, reader));
    if (this.#instructions) blocks.push({ type: "text", text: this.#instructions });
    this.#instructions = "";
    const params = { sessionId: this.#sessionId, prompt: blocks };
    const answer: PromptResponse = await this.#connection.agent.request("session/prompt", params);
    turn.withdrawQuestions();
    return answer;
  }

  /** Has what the agent does go into the turn, until it is done with the prompts. */
  async #work(turn: Turn): Promise<void> {
    const working = this.#follow(turn);
    this.#idle = working.then(
      () => {},
      () => {},
    );
    const reason = await working;
    if (reason === "cancelled" && !turn.signal.aborted) {
      throw new TurnStopped(
        `The agent has stopped${this.#isRefused ? ", since you did not allow it to do this" : ""}.`,
      );
    }
    const notice = unusualEnds[reason];
    if (notice) turn.tell({ type: "notification", level: "warning", message: notice });
  }

  async #follow(turn: Turn): Promise<StopReason> {
    const { agent } = this.#connection;
    const sessionId = this.#sessionId;
    const reports = new TurnReports(
      turn,
      (id) => this.#access.findTerminal(id),
      (error) => void this.close(error),
    );
    this.#reports = reports;
    turn.usage = this.#usage;
    let deadline: NodeJS.Timeout | undefined;
    const stop = () => {
      this.#prompts.stop();
      void agent.notify("session/cancel", { sessionId }).catch(() => {}); // Then it has ended already.
      deadline = setTimeout(() => void this.close(), longestStop);
    };
    turn.signal.addEventListener("abort", stop, { once: true });
    try {
      const reason = await this.#prompts.ended;
      reports.end(reason === "cancelled" ? "canceled" : "completed");
      return reason;
    } catch (error) {
      reports.end("canceled");
      throw await this.#explain(error);
    } finally {
      clearTimeout(deadline);
      turn.signal.removeEventListener("abort", stop);
      turn.listen(undefined);
      this.#reports = undefined;
      this.#access.endTurn();
    }
  }

  #hear(update: SessionUpdate): void {
    if (this.#isClosing) return; // The host may have forgotten the agent by now.
    switch (update.sessionUpdate) {
      case "current_mode_update":
        if (this.#options.modes) this.#options.modes.currentModeId = update.currentModeId;
        return this.#publishChoice();
      case "config_option_update":
        this.#options = { ...this.#options, configOptions: update.configOptions };
        return this.#publishChoice();
      case "available_commands_update": {
        const commands = update.availableCommands.map(({ name, description, input }) => ({
          name,
          description,
          argumentHint: input?.hint ?? "",
          kind: "command" as const,
        }));
        return this.#host.learn({ commands });
      }
      case "usage_update": {
        const { used: contextWindowUsedTokens, size: contextWindowMaxTokens, cost } = update;
        const price = cost?.currency === "USD" ? { totalCostUsd: cost.amount } : {};
        this.#usage = { ...this.#usage, contextWindowUsedTokens, contextWindowMaxTokens, ...price };
        if (this.#reports) this.#reports.turn.usage = this.#usage;
        return undefined;
      }
      case "agent_message_chunk":
      case "agent_thought_chunk":
      case "tool_call":
        return (this.#getReports() ?? this.#host.replay)?.hear(update);
      default:
        // Without a prompt these are the replay of a conversation, which the host may have already.
        return (this.#reports ?? this.#host.replay)?.hear(update);
    }
  }

  /**
   * To be called when something shows that the agent is at work. It may take up a message only after its turn seemed to
   * be over: then this begins another turn.
   */
  #getReports(): TurnReports | undefined {
    if (this.#reports) this.#prompts.noteWork();
    else if (this.#prompts.mayGoOn) {
      this.#prompts.begin("again");
      this.#host.goOn((turn) => this.#work(turn));
    }
    return this.#reports;
  }

  async #ask(request: RequestPermissionRequest): Promise<RequestPermissionResponse> {
    const reports = this.#getReports();
    if (!reports || reports.turn.signal.aborted) return { outcome: { outcome: "cancelled" } };
    const question = describePermission(request, reports.request(request.toolCall));
    const answer = await reports.turn.ask(question).catch(() => undefined); // The turn was stopped.
    this.#isRefused = answer?.behavior === "deny";
    if (this.#isRefused) this.#prompts.noteRefusal();
    return { outcome: answer ? chooseOption(request.options, answer) : { outcome: "cancelled" } };
  }

  /** Files are written and commands started only while someone waits for what comes of it. */
  #getTurn(): Turn {
    const turn = this.#reports?.turn;
    if (!turn || turn.signal.aborted) throw RequestError.invalidRequest(undefined, "The turn was stopped.");
    return turn;
  }

  async #set(option: SessionConfigOption | undefined, value: string | boolean | null | undefined): Promise<void> {
    if (!option || value === null || value === undefined || value === option.currentValue) return;
    const { id: configId } = option;
    const sessionId = this.#sessionId;
    const isOffered = option.type === "boolean" || listValues(option).some((offered) => offered.value === value);
    if (!isOffered) return;
    const { agent } = this.#connection;
    const choice = typeof value === "boolean" ? { type: "boolean" as const, value } : { value };
    const params: SetSessionConfigOptionRequest = { sessionId, configId, ...choice };
    const { configOptions } = await agent.request("session/set_config_option", params);
    this.#options = { ...this.#options, configOptions };
  }

  /** For agents that have their models apart from the other options. */
  async #setModel(modelId: string | null): Promise<void> {
    const { models } = this.#options;
    if (!models || modelId === models.currentModelId) return;
    if (!models.availableModels.some((model) => model.modelId === modelId)) return;
    await this.#connection.agent.request("session/set_model", { sessionId: this.#sessionId, modelId });
    this.#options = { ...this.#options, models: { ...models, currentModelId: modelId! } };
  }

  /** For agents that have their modes apart from the other options. */
  async #setMode(modeId: string | null): Promise<void> {
    const { modes } = this.#options;
    if (findModeOption(this.#options) || !modes || modeId === null || modeId === modes.currentModeId) return;
    if (!modes.availableModes.some(({ id }) => id === modeId)) return;
    await this.#connection.agent.request("session/set_mode", { sessionId: this.#sessionId, modeId });
    this.#options = { ...this.#options, modes: { ...modes, currentModeId: modeId } };
  }

  #publishChoice(): void {
    if (this.#isClosing) return;
    const { agent, learn, getOffer } = this.#host;
    learn({ models: learnThinking(getOffer().models, this.#options) });
    const choice = describeChoice(this.#options);
    const { model, currentModeId: modeId } = choice;
    const { provider } = agent.snapshot;
    agent.change({ ...choice, runtimeInfo: { provider, sessionId: this.#sessionId, model, modeId } });
  }

  /** What went wrong, and what a person can do about it. */
  async #explain(error: unknown): Promise<unknown> {
    if (this.#reason) return this.#reason;
    const { program } = this.#host;
    if (isLoginWanted(error)) return new TurnFailure(describeLogin(program, this.#authMethods), { code: "login" });
    if (!this.hasEnded) return new TurnFailure(describeAnswer(error));
    const end = await this.#process.findEnd();
    const line = writeCommandLine(program.command);
    const { errorOutput } = this.#process;
    const reason = findReason(errorOutput);
    const message = `The agent's program ${end}${reason ? `: ${reason}` : "."}\nIts command is: ${line}`;
    const lastLines = readLastLines(errorOutput);
    const more = lastLines === reason ? "" : lastLines;
    return new TurnFailure(more ? `${message}\n\n${more}` : message, { code: "ended", diagnostic: errorOutput });
  }
}
