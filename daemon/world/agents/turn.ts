import { mkdir, writeFile } from "node:fs/promises";
import { dirname, resolve } from "node:path";
import { createDeferred, type Deferred } from "../../../src/base/deferred.ts";
import { newId } from "../../../src/base/random.ts";
import type { AgentPermissionRequest, AgentPermissionResponse } from "../../../src/protocol/agent-permissions.ts";
import type { AgentUsage } from "../../../src/protocol/agent-records.ts";
import type { BrowserAutomationCommand } from "../../../src/protocol/browser-automation.ts";
import type { AgentTimelineItem } from "../../../src/protocol/timeline-items.ts";
import { readTextFile } from "../text-file.ts";
import type { AgentRecord } from "./agent-record.ts";
import { describeCall } from "./describe-call.ts";
import { describeQuestion, describeUndecidedPlans } from "./describe-question.ts";
import { readFreedom } from "./freedom.ts";
import type { Prompt } from "./unheard-prompts.ts";
import { Work } from "./work.ts";

/** What an agent makes of a prompt. It has to note when the prompt is heard. When it throws, the turn has failed. */
export type Script = (turn: Turn, prompt: Prompt) => Promise<void>;

type ToolRequest = Omit<AgentPermissionRequest, "id" | "provider" | "kind">;

/** The agent has stopped by itself, as some do when they are refused something. */
export class TurnStopped extends Error {}

/** A failure of the provider rather than of a tool. */
export class TurnFailure extends Error {
  readonly code: string | undefined;
  readonly diagnostic: string | undefined;

  constructor(message: string, { code, diagnostic }: { code?: string; diagnostic?: string } = {}) {
    super(message);
    this.code = code;
    this.diagnostic = diagnostic;
  }
}

/** From a prompt to the end of what it set off. */
export class Turn extends Work {
  readonly id: string;
  /** What the provider itself says of it. Without that it is estimated. */
  usage: AgentUsage | undefined;
  /** How long the agent lets a person wait who has answered it. */
  listensAfterMs = 0;
  readonly #agent: AgentRecord;
  readonly #end: AbortController;
  readonly #questions = new Map<string, Deferred<AgentPermissionResponse>>();
  /**
   * Prompts that were handed to the agent while it was at work: those that may not have arrived, those that have, and
   * those that go to its model with the results of its tools.
   */
  readonly #underWay = new Map<Prompt, "sent" | "arrived" | "next">();
  /** The agent is at something, and does not only wait for its program. */
  #hasBegun = false;
  #listener: ((prompt: Prompt) => void) | undefined;

  constructor(agent: AgentRecord) {
    const id = newId();
    const end = new AbortController();
    super({
      cwd: agent.snapshot.cwd,
      wait: (milliseconds) => agent.pace.wait(milliseconds, end.signal),
      signal: end.signal,
      record: (item) => agent.record(item, id),
    });
    this.id = id;
    this.#agent = agent;
    this.#end = end;
  }

  get agentId(): string {
    return this.#agent.id;
  }

  /** Whether the agent is at something, and hears what waits only when that has ended. */
  get keepsWaiting(): boolean {
    return this.#hasBegun && this.next !== undefined;
  }

  /** What the person has said, as far as it was not handed to the agent in this turn. */
  get waiting(): readonly Prompt[] {
    return this.#agent.unheard.all.filter((prompt) => !this.#underWay.has(prompt));
  }

  /** What the agent begins with. It is only told of what was stopped, together with this. */
  get next(): Prompt | undefined {
    return this.waiting.find(({ isStopped }) => !isStopped);
  }

  /** Has the agent hear what waits: at once where it listens while it is at work, and else when it is done. */
  passOn(): void {
    if (this.#listener) for (const prompt of this.waiting) this.#listener(prompt);
  }

  /** For an agent that hears more while it is at work: also what has waited for that. It ends with `undefined`. */
  listen(listener: ((prompt: Prompt) => void) | undefined): void {
    this.#listener = listener;
    this.passOn();
  }

  /** For what the agent can't hear before it is done with what it is at. False when it has heard it after all. */
  postpone(prompt: Prompt): boolean {
    return this.#underWay.delete(prompt);
  }

  /** The agent gets this in the middle of something, and may take it up only at its next step. */
  noteSent(prompt: Prompt): void {
    this.#underWay.set(prompt, "sent");
  }

  /** It has reached the agent, whose model may still be at an answer to what came before. */
  noteArrived(prompt: Prompt): void {
    if (this.#underWay.has(prompt)) this.#underWay.set(prompt, "arrived");
  }

  /** A tool is done. The agent's model is told so, with all that had reached the agent. */
  noteResult(): void {
    for (const [prompt, state] of this.#underWay) if (state === "arrived") this.#underWay.set(prompt, "next");
  }

  /** The agent has answered a message, so that it tells its model no more of what its tools have brought back. */
  noteAnswer(): void {
    for (const [prompt, state] of this.#underWay) if (state === "next") this.#underWay.set(prompt, "arrived");
  }

  /** The agent is at work by itself. */
  noteBegun(): void {
    this.#hasBegun = true;
  }

  /** `isTaken` is for what is only now handed to the agent's program: see `UnheardPrompts.remove`. */
  noteHeard(prompt: Prompt, isTaken?: Promise<boolean>): void {
    this.#hasBegun = true;
    this.#underWay.delete(prompt);
    this.#agent.unheard.remove(prompt, isTaken);
  }

  /** The agent says something new, and with it answers the results of its tools. */
  noteStep(): void {
    for (const [prompt, state] of this.#underWay) if (state === "next") this.noteHeard(prompt);
  }

  /** Waits until a person has answered. */
  async ask(
    request: Omit<AgentPermissionRequest, "id" | "provider"> & { id?: string },
  ): Promise<AgentPermissionResponse> {
    const { provider, pendingPermissions } = this.#agent.snapshot;
    const question = { id: newId(), provider, ...request };
    const answer = createDeferred<AgentPermissionResponse>();
    this.#questions.set(question.id, answer);
    this.#agent.change({ pendingPermissions: [...pendingPermissions, question] });
    this.#agent.tell({ type: "permission_requested", provider, request: question });
    this.#agent.callForAttention("permission", describeQuestion(question));
    return answer.promise;
  }

  /** Whether the agent may only look around and make plans. */
  get isPlanning(): boolean {
    return readFreedom(this.#agent.snapshot) === "plan";
  }

  /** Asks whether a tool may be used, unless what is chosen for the agent says so already. */
  async mayUse(request: ToolRequest): Promise<boolean> {
    const freedom = readFreedom(this.#agent.snapshot);
    if (freedom === "plan") return false;
    return freedom === "everything" || (await this.ask({ kind: "tool", ...request })).behavior === "allow";
  }

  /** The same for a change of a file, which more modes allow. */
  async mayEdit(request: ToolRequest): Promise<boolean> {
    return readFreedom(this.#agent.snapshot) === "edit" || this.mayUse(request);
  }

  /** Fails where the host's settings do not allow it, or no window can do it. */
  useBrowser(command: BrowserAutomationCommand): Promise<Record<string, unknown>> {
    return this.#agent.useBrowser(command);
  }

  answer(requestId: string, resolution: AgentPermissionResponse): void {
    const question = this.#questions.get(requestId);
    if (!question) throw new Error("The agent no longer waits for this answer.");
    this.#questions.delete(requestId);
    const { provider } = this.#agent.snapshot;
    const pendingPermissions = this.#agent.snapshot.pendingPermissions.filter(({ id }) => id !== requestId);
    this.#agent.change({ pendingPermissions });
    if (pendingPermissions.length === 0) this.#agent.clearAttention();
    this.#agent.tell({ type: "permission_resolved", provider, requestId, resolution });
    question.resolve(resolution);
  }

  /** For when the agent has gone on without an answer. */
  withdrawQuestions(): void {
    const { pendingPermissions } = this.#agent.snapshot;
    const withdrawn = pendingPermissions.filter(({ id }) => this.#questions.has(id));
    if (withdrawn.length === 0) return;
    this.#agent.change({ pendingPermissions: pendingPermissions.filter((question) => !withdrawn.includes(question)) });
    this.#agent.clearAttention();
    for (const question of withdrawn) {
      const message = `The agent has gone on without your answer: ${describeQuestion(question)}`;
      this.#agent.note({ type: "notification", level: "info", message }, this.id);
      this.#questions.get(question.id)?.reject(new Error("The agent no longer waits for this answer."));
      this.#questions.delete(question.id);
    }
  }

  /** Writes a file of the project, in a way that a rewind can undo. */
  async writeFile(path: string, content: string): Promise<void> {
    if (this.isPlanning) throw new Error("The agent may only plan now, and change nothing.");
    const target = resolve(this.cwd, path);
    this.#agent.keepFile(target, await readTextFile(target));
    await mkdir(dirname(target), { recursive: true });
    await writeFile(target, content);
  }

  /** Has an agent inside of this one do something; gives what that comes back with. */
  async delegate(task: { title: string; description: string }, act: (work: Work) => Promise<string>): Promise<string> {
    const agent = this.#agent;
    let answer = "";
    let log = "";
    const actions: { index: number; toolName: string; summary: string }[] = [];
    const describe = () => ({ type: "sub_agent" as const, description: task.title, log, actions: [...actions] });
    await this.call("Task", describe(), async (report, toolCallId) => {
      const subagent = await agent.subagents.start({ ...task, toolCallId }, agent.pace.now());
      const seen = new Set<string>();
      const record = (item: AgentTimelineItem) => {
        agent.subagents.record(subagent, item, agent.pace.now());
        if (item.type !== "tool_call" || seen.has(item.callId)) return;
        seen.add(item.callId);
        const summary = describeCall(item.detail);
        actions.push({ index: seen.size, toolName: item.name, summary });
        log += `${item.name} ${summary}\n`;
        report(describe());
      };
      let status: "completed" | "failed" | "canceled" = "completed";
      try {
        answer = await act(new Work({ cwd: this.cwd, signal: this.signal, wait: (time) => this.pause(time), record }));
        log += answer;
        return { detail: describe() };
      } catch (failure) {
        status = this.signal.aborted ? "canceled" : "failed";
        throw failure;
      } finally {
        await agent.subagents.end(subagent, status, agent.pace.now());
      }
    });
    return answer;
  }

  /** Drops everything that is under way. */
  cancel(): void {
    const plans = describeUndecidedPlans(this.#agent.snapshot.pendingPermissions);
    for (const call of [...this.dropCalls(), ...plans]) this.#agent.note(call, this.id);
    this.#end.abort();
    for (const answer of this.#questions.values()) answer.reject(this.signal.reason);
    this.#questions.clear();
  }
}
