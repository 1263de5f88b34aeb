import { mkdir, writeFile } from "node:fs/promises";
import { dirname, resolve } from "node:path";
import { createDeferred, type Deferred } from "../../../src/base/deferred.ts";
import { newId } from "../../../src/base/random.ts";
import type { AgentAttachment, AgentImage } from "../../../src/protocol/agent-attachments.ts";
import type { AgentPermissionRequest, AgentPermissionResponse } from "../../../src/protocol/agent-permissions.ts";
import type { AgentUsage } from "../../../src/protocol/agent-records.ts";
import type { BrowserAutomationCommand } from "../../../src/protocol/browser-automation.ts";
import type { AgentTimelineItem } from "../../../src/protocol/timeline-items.ts";
import { readTextFile } from "../text-file.ts";
import type { AgentRecord } from "./agent-record.ts";
import { describeCall } from "./describe-call.ts";
import { describeQuestion } from "./describe-question.ts";
import { readFreedom } from "./freedom.ts";
import { Work } from "./work.ts";

/** What a person says to an agent. */
export interface Prompt {
  text: string;
  images?: readonly AgentImage[];
  attachments?: readonly AgentAttachment[];
  /** How the timeline knows the message: by the daemon's own id, and by that of the client. */
  messageId?: string;
  clientMessageId?: string;
}

/** What an agent makes of a prompt. When it throws, the turn has failed. */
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
  readonly #waiting: Prompt[] = [];
  /** They were handed to the agent, which has yet to show that it knows of them. */
  readonly #underWay: Prompt[] = [];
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

  /** What the person has said since, as far as the agent has not heard it. */
  get unheard(): readonly Prompt[] {
    return [...this.#underWay, ...this.#waiting];
  }

  /** Tells the agent more: at once where it listens while it is at work, and else when it is done. */
  hear(prompt: Prompt): void {
    if (this.#listener) this.#listener(prompt);
    else this.postpone(prompt);
  }

  /** For what the agent can't hear before it is done with what it is at. */
  postpone(prompt: Prompt): void {
    const place = this.#underWay.indexOf(prompt);
    if (place >= 0) this.#underWay.splice(place, 1);
    this.#waiting.push(prompt);
  }

  /** For an agent that hears more while it is at work: also what has waited for that. It ends with `undefined`. */
  listen(listener: ((prompt: Prompt) => void) | undefined): void {
    this.#listener = listener;
    if (listener) for (const prompt of this.#waiting.splice(0)) listener(prompt);
  }

  /** What the agent hears next. */
  takeWaiting(): Prompt | undefined {
    return this.#waiting.shift();
  }

  /** The agent gets this in the middle of something, and may take it up only at its next step. */
  noteSent(prompt: Prompt): void {
    this.#underWay.push(prompt);
  }

  /** The agent has begun something new, with all that it was told. */
  noteStep(): void {
    this.#underWay.length = 0;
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
    for (const call of this.dropCalls()) this.#agent.note(call, this.id);
    this.#end.abort();
    for (const answer of this.#questions.values()) answer.reject(this.signal.reason);
    this.#questions.clear();
  }
}
