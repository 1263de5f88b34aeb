import type { SessionUpdate, ToolCallUpdate } from "@agentclientprotocol/sdk";
import { z } from "zod";
import { newId } from "../../../src/base/random.ts";
import type { AgentTimelineItem, ToolCallTimelineItem } from "../../../src/protocol/timeline-items.ts";
import type { AgentRecord } from "../agents/agent-record.ts";
import type { Subagent } from "../agents/subagents.ts";
import { readTask, type Task } from "./call-facts.ts";
import { describeContent } from "./describe-content.ts";
import type { FindTerminal } from "./describe-tool-call.ts";
import { ToolCalls } from "./tool-calls.ts";

/** How Claude's adapter marks what is not the agent's own, by the call that has sent the other one off. */
const MarkSchema = z.object({ claudeCode: z.object({ parentToolUseId: z.string() }) });
/** What it says of a call whose agent goes on while the call is over. */
const LaunchSchema = z.object({ claudeCode: z.object({ toolResponse: z.object({ isAsync: z.literal(true) }) }) });

type Outcome = "completed" | "failed" | "canceled";

interface Surroundings {
  agent: AgentRecord;
  findTerminal: FindTerminal;
  /** Hears when something could not be written down. */
  failed: (error: unknown) => void;
  /** The agent's own calls. */
  calls: ToolCalls;
}

/** What the agents do that an agent has at work inside of it. Each has a timeline of its own. */
export class SubagentReports {
  readonly #surroundings: Surroundings;
  /** By the calls that have sent them off. */
  readonly #workers = new Map<string, Worker>();
  /** Which worker a call belongs to. */
  readonly #owners = new Map<string, Worker>();
  readonly #tasks = new Map<string, Task>();
  /** Calls that are over before their agents are. */
  readonly #launches = new Set<string>();

  constructor(surroundings: Surroundings) {
    this.#surroundings = surroundings;
  }

  /** Whether the agent has sent off another one in this turn. */
  get hasAny(): boolean {
    return this.#tasks.size > 0;
  }

  /** Gives whether it was about a subagent, and so belongs into no one else's timeline. */
  hear(update: SessionUpdate): boolean {
    const { _meta: mark } = update;
    const parentCallId = MarkSchema.safeParse(mark).data?.claudeCode.parentToolUseId;
    // Not all that is said of a call has the mark.
    const owner = "toolCallId" in update ? this.#owners.get(update.toolCallId) : undefined;
    const worker = parentCallId === undefined ? owner : this.#findWorker(parentCallId);
    if (!worker) {
      if (update.sessionUpdate === "tool_call" || update.sessionUpdate === "tool_call_update") this.#follow(update);
      return false;
    }
    if ("toolCallId" in update && !owner) {
      this.#owners.set(update.toolCallId, worker);
      this.#surroundings.calls.forget(update.toolCallId);
    }
    worker.hear(update);
    return true;
  }

  /** For a call that a person has to allow. Nothing when it is the agent's own. */
  request(call: ToolCallUpdate): ToolCallTimelineItem | undefined {
    return this.#owners.get(call.toolCallId)?.calls.request(call);
  }

  refreshTerminal(id: string): void {
    for (const { calls } of this.#workers.values()) calls.refreshTerminal(id);
  }

  end(outcome: Outcome): void {
    for (const worker of this.#workers.values()) worker.end(outcome);
  }

  /** Whether a call has sent off an agent and was over with that. What it gives is no answer then. */
  isLaunch(callId: string): boolean {
    return this.#launches.has(callId);
  }

  /** Reads from the agent's own calls what its subagents are for, and when they are done. */
  #follow(call: ToolCallUpdate): void {
    const { toolCallId, status, _meta: mark } = call;
    const task = readTask(call);
    if (task) this.#tasks.set(toolCallId, task);
    if (LaunchSchema.safeParse(mark).success) this.#launches.add(toolCallId);
    const isOver = status === "completed" || status === "failed";
    if (isOver && !this.#launches.has(toolCallId)) this.#workers.get(toolCallId)?.end(status);
  }

  #findWorker(parentCallId: string): Worker {
    const known = this.#workers.get(parentCallId) ?? this.#owners.get(parentCallId);
    if (known) return known;
    const worker = new Worker(this.#surroundings, parentCallId, this.#tasks.get(parentCallId));
    this.#workers.set(parentCallId, worker);
    return worker;
  }
}

class Worker {
  readonly calls: ToolCalls;
  readonly #agent: AgentRecord;
  readonly #failed: (error: unknown) => void;
  readonly #seen = new Set<string>();
  /** Resolves when all that was told of it is written down. */
  #written: Promise<Subagent | undefined>;
  #message: string | undefined;
  #isOver = false;

  constructor({ agent, findTerminal, failed, calls }: Surroundings, parentCallId: string, task: Task | undefined) {
    this.#agent = agent;
    this.#failed = failed;
    this.calls = new ToolCalls((call) => {
      this.#tell(call);
      if (call.type !== "tool_call" || this.#seen.has(call.callId)) return;
      this.#seen.add(call.callId);
      calls.noteStep(parentCallId, call);
    }, findTerminal);
    const { subagent_type: title = null, description } = task ?? { subagent_type: "Subagent", description: null };
    const fields = { title, description, toolCallId: calls.nameCall(parentCallId) };
    this.#written = agent.subagents.start(fields, agent.pace.now()).catch((error: unknown) => {
      failed(error);
      return undefined;
    });
    if (task) this.#tell({ type: "user_message", text: task.prompt, messageId: newId() });
  }

  hear(update: SessionUpdate): void {
    switch (update.sessionUpdate) {
      case "tool_call":
      case "tool_call_update":
        this.#message = undefined;
        return this.calls.report(update);
      case "agent_message_chunk":
        this.#message ??= newId();
        return this.#tell({
          type: "assistant_message",
          text: describeContent(update.content),
          messageId: this.#message,
        });
      case "agent_thought_chunk":
        this.#message = undefined;
        return this.#tell({ type: "reasoning", text: describeContent(update.content) });
      default:
        return undefined;
    }
  }

  end(outcome: Outcome): void {
    if (this.#isOver) return;
    this.calls.end(outcome === "completed" ? outcome : "canceled");
    this.#isOver = true;
    this.#write((subagent) => this.#agent.subagents.end(subagent, outcome, this.#agent.pace.now()));
  }

  #tell(item: AgentTimelineItem): void {
    if (!this.#isOver) this.#write((subagent) => this.#agent.subagents.record(subagent, item, this.#agent.pace.now()));
  }

  #write(step: (subagent: Subagent) => void | Promise<void>): void {
    this.#written = this.#written.then(async (subagent) => {
      try {
        if (subagent) await step(subagent);
      } catch (error) {
        this.#failed(error);
      }
      return subagent;
    });
  }
}
