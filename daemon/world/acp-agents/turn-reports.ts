import type { ContentChunk, SessionUpdate, ToolCallUpdate } from "@agentclientprotocol/sdk";
import { newId } from "../../../src/base/random.ts";
import type { AgentTimelineItem, ToolCallTimelineItem } from "../../../src/protocol/timeline-items.ts";
import type { Turn } from "../agents/turn.ts";
import type { AgentRecord } from "../agents/agent-record.ts";
import { describeContent } from "./describe-content.ts";
import type { FindTerminal } from "./describe-tool-call.ts";
import { SubagentReports } from "./subagent-reports.ts";
import { ToolCalls } from "./tool-calls.ts";

interface TurnReportsOptions {
  agent: AgentRecord;
  findTerminal: FindTerminal;
  /** Hears when something could not be written down. */
  failed: (error: unknown) => void;
  /** The agent begins each message with an empty piece. */
  marksMessages?: boolean | undefined;
}

/** Puts what an agent says and does at a prompt into the conversation, as it comes. */
export class TurnReports {
  readonly turn: Turn;
  readonly #calls: ToolCalls;
  readonly #subagents: SubagentReports;
  readonly #failed: (error: unknown) => void;
  readonly #marksMessages: boolean;
  /** The id of the message that the agent is saying. */
  #message: string | undefined;
  /** What the agent was doing last. */
  #step = "";

  constructor(turn: Turn, { agent, findTerminal, failed, marksMessages = false }: TurnReportsOptions) {
    this.turn = turn;
    this.#calls = new ToolCalls((item) => this.#tell(item), findTerminal);
    this.#failed = failed;
    this.#marksMessages = marksMessages;
    this.#subagents = new SubagentReports({ agent, findTerminal, failed, calls: this.#calls });
  }

  hear(update: SessionUpdate): void {
    if (this.#subagents.hear(update)) return undefined;
    switch (update.sessionUpdate) {
      case "agent_message_chunk":
        this.#noteWords(`message ${update.messageId}`);
        return this.#say(update);
      case "agent_thought_chunk":
        this.#noteWords("thought");
        return this.#tell({ type: "reasoning", text: describeContent(update.content) });
      case "tool_call":
      case "tool_call_update": {
        const { sessionUpdate: kind, ...call } = update;
        if (kind === "tool_call") this.#noteStep(call.toolCallId);
        if (call.status === "completed" || call.status === "failed") this.turn.noteResult();
        this.#calls.report(this.#subagents.isLaunch(call.toolCallId) ? { ...call, content: [], rawOutput: "" } : call);
        return undefined;
      }
      case "plan": {
        const items = update.entries.map(({ content: text, status }) => ({
          text,
          status,
          completed: status === "completed",
        }));
        this.#noteStep("plan");
        return this.#tell({ type: "todo", items });
      }
      default:
        return undefined; // The session's own affairs, or what this host has not asked for.
    }
  }

  /** The agent wants leave for a call, which is given as the question is to show it. */
  request(call: ToolCallUpdate): ToolCallTimelineItem {
    const asked = this.#subagents.request(call);
    if (asked) return asked;
    this.#noteStep(call.toolCallId);
    return this.#calls.request(call, { mayBeOthers: this.#subagents.hasAny });
  }

  /** There is something new in a terminal that calls may show. */
  refreshTerminal(id: string): void {
    this.#calls.refreshTerminal(id);
    this.#subagents.refreshTerminal(id);
  }

  /** Calls whose end was never reported are told to have ended like this. */
  end(status: "completed" | "canceled"): void {
    this.#subagents.end(status);
    this.#calls.end(status);
  }

  /** News of what began earlier may come in the middle of a message, and does not end it. */
  #noteStep(step: string): void {
    if (step === this.#step) return;
    this.#step = step;
    this.#message = undefined;
  }

  /** Unlike words, a call may still belong to the answer in which an earlier call has ended. */
  #noteWords(step: string): void {
    if (step !== this.#step) this.turn.noteStep();
    this.#noteStep(step);
  }

  #say({ content }: ContentChunk): void {
    if (this.#marksMessages && content.type === "text" && content.text === "") {
      this.#message = undefined;
      return;
    }
    this.#message ??= newId();
    this.#tell({ type: "assistant_message", text: describeContent(content), messageId: this.#message });
  }

  /** After a stop nothing is told any more: the conversation has gone on. */
  #tell(item: AgentTimelineItem): void {
    if (this.turn.signal.aborted) return;
    try {
      this.turn.tell(item);
    } catch (error) {
      this.#failed(error);
    }
  }
}
