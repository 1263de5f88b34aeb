import {
  client,
  RequestError,
  type AgentCapabilities,
  type AuthMethod,
  type ClientConnection,
  type CreateElicitationRequest,
  type CreateElicitationResponse,
  type LoadSessionResponse,
  type McpServer,
  type NewSessionRequest,
  type PromptResponse,
  type RequestPermissionRequest,
  type RequestPermissionResponse,
  type SessionUpdate,
  type StopReason,
} from "@agentclientprotocol/sdk";
import { z } from "zod";
import type { AgentSnapshotPayload, AgentUsage } from "../../../src/protocol/agent-records.ts";
import type { AgentSessionConfig } from "../../../src/protocol/agent-session-config.ts";
import { newId } from "../../../src/base/random.ts";
import { readProgramEnvironment, writeCommandLine, type AgentProgram } from "../agent-providers/agent-program.ts";
import { refuseOptions, type OwnOptions } from "../agent-providers/tool-rules.ts";
import { TurnFailure, TurnStopped, type Turn } from "../agents/turn.ts";
import type { Prompt } from "../agents/unheard-prompts.ts";
import type { AgentSkills } from "../skills/agent-skills.ts";
import { AgentProcess } from "./agent-process.ts";
import { arrangePrompt } from "./arrange-prompt.ts";
import { Briefing } from "./briefing.ts";
import { describeCommands } from "./describe-commands.ts";
import { describeContent } from "./describe-content.ts";
import { describeClaudeOptions } from "./claude-options.ts";
import { describeAnswer, describeLogin, isLoginWanted, isSessionLost } from "./describe-failure.ts";
import { describeToolServers } from "./describe-tool-servers.ts";
import { HiddenTexts } from "./hidden-texts.ts";
import { capabilitiesWithoutTools, introduce } from "./introduce.ts";
import { readLastLines } from "./last-words.ts";
import { OpenPrompts } from "./open-prompts.ts";
import { chooseOption, describePermission } from "./permissions.ts";
import { readHabits } from "./program-habits.ts";
import { QuestionForm } from "./question-form.ts";
import type { Replay } from "./replay.ts";
import { SessionChoice, type ChoiceHost } from "./session-choice.ts";
import { TurnReports } from "./turn-reports.ts";
import { WorkspaceAccess } from "./workspace-access.ts";

/** In milliseconds. The first start may have to fetch the program. */
const longestStart = 180_000;
/** In milliseconds. Then its person hears that it has not started yet. */
const longStart = 15_000;
/** In milliseconds: how long an agent may take to stop when it is told to. */
export const longestStop = 5000;
/** The same for one that would go on with the next thing: it can write down that it was stopped, and do no more. */
const longestStopWithQueue = 200;

/** What it hears in mid-turn, and does not take. */
const refusedNotice = "The agent takes no message while it is at work. It gets this one when it is done.";

export interface SessionHost extends ChoiceHost {
  /** For when it speaks up again after its turn seemed to be over: begins a new one. */
  goOn: (script: (turn: Turn) => Promise<void>) => void;
  program: AgentProgram;
  /** The address of the host's own tools, which ends with this key, where its settings give them to agents. */
  offerTools: (key: string) => Promise<{ url: string; end: () => void } | undefined>;
  /** What the agent has to know besides what it is told, as of now; may be empty. */
  getBriefing: () => string;
  /** What this agent gets besides, as far as its program takes it. */
  equipment: OwnOptions & Pick<AgentSessionConfig, "mcpServers">;
  /** For Claude: the settings that count, where not all of them do. */
  settingSources?: readonly string[] | undefined;
  /** The host's own skills. */
  skills: AgentSkills;
  /** Of the workspace: the agent gets nothing from outside of it. */
  folder: string;
  /** For a conversation that the host doesn't have yet: writes down what the agent plays back of it. */
  replay?: Replay | undefined;
}

const unusualEnds: Partial<Record<StopReason, string>> = {
  max_tokens: "The agent stopped: the answer had become too long.",
  max_turn_requests: "The agent stopped: it had asked its model as often as it may in one turn.",
  refusal: "The agent refused to go on.",
};

/** The tools by which Claude has itself go on later. */
const timers = ["CronCreate", "ScheduleWakeup"];

/** How Claude's adapters pass on whether it is at work. */
const StateSchema = z.object({ message: z.object({ state: z.string() }) });

/** How they say that a command goes on while its call is over. */
const LeftRunningSchema = z.object({
  _meta: z.object({ claudeCode: z.object({ toolResponse: z.object({ backgroundTaskId: z.string() }) }) }),
});

/** One conversation with one running program. */
export class AgentSession {
  /** Fails with a `TurnFailure` that says what a person can do. */
  readonly ready: Promise<void>;
  readonly #host: SessionHost;
  readonly #process: AgentProcess;
  readonly #connection: ClientConnection;
  readonly #access: WorkspaceAccess;
  #sessionId = "";
  readonly #toolsKey = newId();
  /** The same for Claude's eyes, with the tool servers that the agent was given. */
  readonly #hidden: { toolsKey: string; mcpServers: AgentSessionConfig["mcpServers"] };
  #mcpServers: McpServer[] = [];
  #endTools = () => {};
  readonly #briefing: Briefing;
  readonly #choice: SessionChoice;
  #capabilities: AgentCapabilities = {};
  #habits = readHabits();
  #usage: AgentUsage = {};
  /** The person has refused what was asked last. */
  #isRefused = false;
  /** The next turn gets a new program: this one would go on with what was stopped, or be one answer behind. */
  #isLastTurn = false;
  /** Commands may still run that the agent has sent into the background. */
  #hasLeftRunning = false;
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
    const { program, equipment } = host;
    const texts = new HiddenTexts(readProgramEnvironment(program));
    // Before it is known whether the program is Claude's: it gets its environment only now.
    this.#hidden = { toolsKey: texts.hide(this.#toolsKey), mcpServers: texts.hideServers(equipment.mcpServers) };
    this.#process = new AgentProcess({ ...program, env: { ...program.env, ...texts.env } }, host.agent.snapshot.cwd);
    this.#access = new WorkspaceAccess(host.folder, (id) => this.#reports?.refreshTerminal(id));
    this.#connection = this.#connect();
    this.#briefing = new Briefing(host.agent, host.getBriefing);
    this.#choice = new SessionChoice(host, this.#connection);
    this.ready = this.#start();
    this.ready.catch(() => {}); // Those who await it get the error.
  }

  get isStarting(): boolean {
    return this.#isStarting;
  }

  get hasEnded(): boolean {
    return this.#connection.signal.aborted;
  }

  /** Whether its program could take the conversation up again. */
  get canResume(): boolean {
    const { loadSession, sessionCapabilities } = this.#capabilities;
    return Boolean(loadSession || sessionCapabilities?.resume);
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
    // What Claude is at by itself comes first, so that it hears this like all that is said while it is at work.
    if (!this.#prompts.isAtWork) this.#sendFirst(turn);
    await this.#work(turn);
  }

  /** Has the agent take over what was chosen for it, as far as it offers that. */
  async choose(wish: AgentSnapshotPayload): Promise<void> {
    try {
      await this.#choice.choose(wish);
    } catch (error) {
      if (isSessionLost(error, this.#sessionId)) await this.close();
      throw error;
    }
  }

  /** Ends the program, with all that it has started. */
  async close(reason?: unknown): Promise<void> {
    this.#isClosing = true;
    this.#choice.end();
    this.#reason ??= reason;
    this.#endTools();
    await Promise.all([this.#process.end(), this.#access.close()]);
    this.#connection.close();
  }

  #connect(): ClientConnection {
    const access = this.#access;
    return client({ name: "ruvak" })
      .onNotification("session/update", ({ params }) => this.#hear(params.update))
      .onNotification("_claude/sdkMessage", StateSchema, ({ params: { message } }) =>
        this.#prompts.noteState(message.state !== "idle"),
      )
      .onRequest("session/request_permission", ({ params }) => this.#ask(params))
      .onRequest("elicitation/create", ({ params }) => this.#question(params))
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
      await this.#choice.choose(this.#host.agent.snapshot);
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
    const lastLines = readLastLines(this.#process.errorOutput);
    // It stays in the conversation, so it has to be true also when the agent is long done.
    const message = `After ${longStart / 1000} seconds the agent's program had not answered. Its command is: ${line}`;
    this.#host.agent.warn(lastLines ? `${message}\n\n${lastLines}` : message);
  }

  async #initialize(): Promise<void> {
    // What Claude's first adapter does by the host's tools, it allows by the folder's settings, whichever count for Claude.
    const facts = await introduce(this.#connection, this.#host.settingSources && capabilitiesWithoutTools);
    this.#capabilities = facts.agentCapabilities ?? {};
    this.#authMethods = facts.authMethods ?? [];
    this.#habits = readHabits(facts);
    const { agent, equipment } = this.#host;
    const { toolsKey, mcpServers } = this.#habits.isClaude
      ? this.#hidden
      : { toolsKey: this.#toolsKey, mcpServers: equipment.mcpServers };
    const { usable, others } = describeToolServers(mcpServers, this.#capabilities);
    this.#mcpServers = usable;
    if (others.length > 0)
      agent.warn(`The agent can't reach these tool servers, and goes on without them: ${others.join(", ")}.`);
    const tools = this.#capabilities.mcpCapabilities?.http ? await this.#host.offerTools(this.#toolsKey) : undefined;
    if (!tools) return;
    this.#endTools = tools.end;
    const url = tools.url.replace(this.#toolsKey, () => toolsKey);
    this.#mcpServers = [...usable, { type: "http", name: "ruvak", url, headers: [] }];
  }

  /** Takes the conversation up again where the agent can, and begins a new one elsewhere. */
  async #begin(): Promise<void> {
    const { agent, replay } = this.#host;
    const { cwd, persistence, provider } = agent.snapshot;
    const known = persistence?.nativeHandle;
    if (known !== undefined && (await this.#resume(known, cwd))) return;
    if (replay) throw new Error("The agent can't take this conversation up again.");
    this.#briefing.forget();
    const { sessionId, ...answer } = await this.#connection.agent.request("session/new", {
      cwd,
      ...this.#equip(),
    });
    this.#sessionId = sessionId;
    this.#choice.open(sessionId, answer, "new");
    agent.change({ persistence: { provider, sessionId, nativeHandle: sessionId } });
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
    const params = { sessionId, cwd, ...this.#equip() };
    const open = (): Promise<LoadSessionResponse> => this.#connection.agent.request(way, params);
    try {
      // Claude may have ended just then, and its adapters say the same of that as of a session that is gone for good.
      const answer = await open().catch((error: unknown) => {
        if (this.hasEnded || isLoginWanted(error) || replay) throw error;
        return open();
      });
      this.#choice.open(sessionId, answer, "again");
    } catch (error) {
      if (this.hasEnded || isLoginWanted(error)) throw error;
      return false; // It has forgotten the session.
    }
    this.#sessionId = sessionId;
    replay?.end();
    this.#host.replay = undefined;
    return true;
  }

  /** What a session gets at each start of its program. */
  #equip(): Pick<NewSessionRequest, "mcpServers" | "_meta"> {
    const mcpServers = this.#mcpServers;
    const { equipment, skills, settingSources } = this.#host;
    if (this.#habits.takesClaudeOptions) {
      const append = this.#briefing.tellAtStart();
      const disallowedTools = [...(equipment.disallowedTools ?? []), ...(this.#habits.isDeafAtRest ? timers : [])];
      const options = { ...equipment, disallowedTools, append, readable: skills.folder, settingSources };
      return { mcpServers, _meta: describeClaudeOptions(options) };
    }
    const refusal = refuseOptions(equipment);
    if (refusal) throw new TurnFailure(refusal);
    if (!settingSources) return { mcpServers };
    if (this.#habits.isClaude) return { mcpServers, _meta: { claudeCode: { options: { settingSources } } } };
    throw new TurnFailure(
      "This program can't be kept from what a stranger's branch has for it. Press \"Run setup\" first.",
    );
  }

  /** For what the agent begins with. */
  #sendFirst(turn: Turn): void {
    const prompts = turn.waiting;
    const isTaken = this.#process.takesAll();
    for (const prompt of prompts) turn.noteHeard(prompt, isTaken);
    let isTakenUp = false;
    this.#prompts.add(this.#send(turn, prompts), {
      heard: () => {
        isTakenUp = true;
      },
      refused: () => {
        if (!isTakenUp && !turn.signal.aborted) this.#takeBack(turn, prompts);
      },
    });
  }

  /** For what a person says while the agent is at work. What was stopped before goes along. */
  #sendMeanwhile(turn: Turn, next: Prompt): void {
    if (next.isStopped) return;
    const prompts = [...turn.waiting.filter(({ isStopped }) => isStopped), next];
    for (const prompt of prompts) turn.noteSent(prompt);
    this.#prompts.add(this.#send(turn, prompts), {
      heard: () => {
        for (const prompt of prompts) turn.noteHeard(prompt);
      },
      refused: () => {
        this.#briefing.takeBack(prompts[0]);
        const postponed = turn.signal.aborted ? [] : prompts.filter((prompt) => turn.postpone(prompt));
        if (postponed.length > 0) this.#tellOfDelay(turn);
      },
    });
    void this.#whenRead().then(() => {
      for (const prompt of prompts) turn.noteArrived(prompt);
    });
  }

  /** For what the agent has dropped for a later message, before it had begun with it. */
  #takeBack(turn: Turn, prompts: readonly Prompt[]): void {
    this.#briefing.takeBack(prompts[0]);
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
    if (prompts.some(({ images }) => images?.length) && !promptCapabilities.image)
      this.#host.agent.warn("This agent can't see pictures.");
    const attachments = prompts.flatMap((prompt) => prompt.attachments ?? []);
    const skills = this.#host.skills.installed;
    this.#access.give(attachments.flatMap((file) => (file.type === "uploaded_file" ? file.path : [])));
    this.#access.give(skills.map(({ path }) => path));
    const reader = { ...promptCapabilities, readsPlainAddresses: this.#habits.isGemini };
    const prompt = arrangePrompt(prompts, {
      reader,
      skills,
      commands: this.#host.getOffer().commands,
      tellNews: () => this.#briefing.tellNews(prompts[0]),
    });
    const params = { sessionId: this.#sessionId, prompt };
    try {
      const answer: PromptResponse = await this.#connection.agent.request("session/prompt", params);
      this.#isLastTurn ||= this.#habits.isBehindAfterStop && answer.stopReason !== "end_turn";
      turn.noteAnswer();
      turn.withdrawQuestions();
      return answer;
    } catch (error) {
      this.#isLastTurn ||= this.#habits.isBehindAfterFailure;
      this.#briefing.takeBack(prompts[0]);
      throw error;
    }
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
    const reports = new TurnReports(turn, {
      agent: this.#host.agent,
      findTerminal: (id) => this.#access.findTerminal(id),
      failed: (error) => void this.close(error),
      marksMessages: this.#habits.takesClaudeOptions,
    });
    this.#reports = reports;
    turn.usage = this.#usage;
    let deadline: NodeJS.Timeout | undefined;
    const stop = () => {
      const wouldGoOn = this.#habits.isClaude && this.#prompts.hasQueue;
      this.#isLastTurn ||= wouldGoOn || this.#habits.isBehindAfterStop;
      this.#prompts.stop(wouldGoOn);
      void agent.notify("session/cancel", { sessionId }).catch(() => {}); // Then it has ended already.
      deadline = setTimeout(() => void this.#giveUp(), wouldGoOn ? longestStopWithQueue : longestStop);
    };
    turn.signal.addEventListener("abort", stop, { once: true });
    turn.listen((next) => this.#sendMeanwhile(turn, next));
    try {
      // What nobody has asked for has no answer that would fail with the program.
      const ended = this.#connection.closed.then(() => Promise.reject(new Error("The agent has ended.")));
      const reason = await Promise.race([this.#prompts.ended, ended]);
      reports.end(reason === "cancelled" ? "canceled" : "completed");
      return reason;
    } catch (error) {
      reports.end("canceled");
      if (!isSessionLost(error, sessionId)) throw await this.#explain(error);
      await this.close();
      throw new TurnFailure(`${describeAnswer(error)}\nSend your message again, which starts the agent anew.`);
    } finally {
      clearTimeout(deadline);
      turn.signal.removeEventListener("abort", stop);
      turn.listen(undefined);
      this.#reports = undefined;
      this.#access.endTurn();
      if (this.#isLastTurn) await this.#giveUp();
    }
  }

  /** Ends a program that is of no more use. The next message starts it anew. */
  async #giveUp(): Promise<void> {
    const message = "The agent's program was ended, and with it whatever it had left running in the background.";
    if (this.#hasLeftRunning && !this.#isClosing)
      this.#host.agent.note({ type: "notification", level: "info", message });
    await this.close();
  }

  #hear(update: SessionUpdate): void {
    if (this.#isClosing) return; // The host may have forgotten the agent by now.
    switch (update.sessionUpdate) {
      case "current_mode_update":
      case "config_option_update":
        return this.#choice.hear(update);
      case "available_commands_update":
        return this.#host.learn({ commands: describeCommands(update) });
      case "usage_update": {
        const { used: contextWindowUsedTokens, size: contextWindowMaxTokens, cost } = update;
        const price = cost?.currency === "USD" ? { totalCostUsd: cost.amount } : {};
        this.#usage = { ...this.#usage, contextWindowUsedTokens, contextWindowMaxTokens, ...price };
        if (this.#reports) this.#reports.turn.usage = this.#usage;
        return undefined;
      }
      case "agent_message_chunk":
      case "agent_thought_chunk":
        // Claude begins each message with an empty piece, also one in which it says nothing.
        if (describeContent(update.content)) this.#noteWork();
        break;
      case "tool_call":
        this.#noteWork();
        break;
      case "tool_call_update":
        this.#hasLeftRunning ||= LeftRunningSchema.safeParse(update).success;
    }
    // Without a turn these are the replay of a conversation, which the host may have already.
    (this.#reports ?? this.#host.replay)?.hear(update);
  }

  /**
   * To be called when something shows that the agent is at work. It may take up a message only after its turn seemed to
   * be over, and Claude goes on by itself when a command has ended in the background: then this begins another turn.
   */
  #noteWork(): void {
    if (this.#reports) this.#prompts.noteWork();
    else if (this.#prompts.mayGoOn) {
      this.#host.goOn((turn) => {
        this.#prompts.begin("again");
        return this.#work(turn);
      });
    }
  }

  async #ask(request: RequestPermissionRequest): Promise<RequestPermissionResponse> {
    this.#noteWork();
    const reports = this.#reports;
    if (!reports || reports.turn.signal.aborted) return { outcome: { outcome: "cancelled" } };
    const question = describePermission(request, reports.request(request.toolCall));
    const answer = await reports.turn.ask(question).catch(() => undefined); // The turn was stopped.
    this.#isRefused = answer?.behavior === "deny";
    if (this.#isRefused) this.#prompts.noteRefusal();
    return { outcome: answer ? chooseOption(request.options, answer) : { outcome: "cancelled" } };
  }

  /** For what the agent wants to know, rather than to do. */
  async #question(request: CreateElicitationRequest): Promise<CreateElicitationResponse> {
    this.#noteWork();
    const turn = this.#reports?.turn;
    if (!turn || turn.signal.aborted) return { action: "cancel" };
    const form = new QuestionForm(request);
    return form.answer(await turn.ask(form.request).catch(() => undefined)); // The turn was stopped.
  }

  /** Files are written and commands started only while someone waits for what comes of it. */
  #getTurn(): Turn {
    const turn = this.#reports?.turn;
    if (!turn || turn.signal.aborted) throw RequestError.invalidRequest(undefined, "The turn was stopped.");
    return turn;
  }

  /** What went wrong, and what a person can do about it. */
  async #explain(error: unknown): Promise<unknown> {
    if (this.#reason) return this.#reason;
    const { program } = this.#host;
    if (isLoginWanted(error)) return new TurnFailure(describeLogin(program, this.#authMethods), { code: "login" });
    if (!this.hasEnded) return new TurnFailure(describeAnswer(error));
    const end = await this.#process.explainEnd();
    const message = `${end}\nIts command is: ${writeCommandLine(program.command)}`;
    const { errorOutput } = this.#process;
    const lastLines = readLastLines(errorOutput);
    const more = end.endsWith(lastLines) ? "" : `\n\n${lastLines}`;
    return new TurnFailure(message + more, { code: "ended", diagnostic: errorOutput });
  }
}
