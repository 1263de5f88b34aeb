import type { ContentChunk, SessionUpdate } from "@agentclientprotocol/sdk";
import { newId } from "../../../src/base/random.ts";
import type { AgentTimelineItem } from "../../../src/protocol/timeline-items.ts";
import type { Turn } from "../agents/turn.ts";
import { describeContent } from "./describe-content.ts";
import type { FindTerminal } from "./describe-tool-call.ts";
import { ToolCalls } from "./tool-calls.ts";

/** Puts what an agent says and does at a prompt into the conversation, as it comes. */
export class TurnReports {
  readonly turn: Turn;
  readonly calls: ToolCalls;
  readonly #failed: (error: unknown) => void;
  /** Pieces of one message come one after another. */
  #message: { agentsId: string | null | undefined; id: string } | undefined;

  /** `failed` hears when something could not be written down. */
  constructor(turn: Turn, findTerminal: FindTerminal, failed: (error: unknown) => void) {
    this.turn = turn;
    this.calls = new ToolCalls((item) => this.#tell(item), findTerminal);
    this.#failed = failed;
  }

  hear(update: SessionUpdate): void {
    switch (update.sessionUpdate) {
      case "agent_message_chunk":
        return this.#say(update);
      case "agent_thought_chunk":
        return this.#tell({ type: "reasoning", text: describeContent(update.content) });
      case "tool_call":
      case "tool_call_update": {
        const { sessionUpdate: _kind, ...call } = update;
        this.calls.report(call);
        return undefined;
      }
      case "plan": {
        const items = update.entries.map(({ content: text, status }) => ({
          text,
          status,
          completed: status === "completed",
        }));
        return this.#tell({ type: "todo", items });
      }
      default:
        return undefined; // The session's own affairs, or what this host has not asked for.
    }
  }

  #say({ content, messageId }: ContentChunk): void {
    const message =
      this.#message?.agentsId === messageId && this.#message ? this.#message : { agentsId: messageId, id: newId() };
    this.#tell({ type: "assistant_message", text: describeContent(content), messageId: message.id });
    this.#message = message;
  }

  /** After a stop nothing is told any more: the conversation has gone on. */
  #tell(item: AgentTimelineItem): void {
    this.#message = undefined;
    if (this.turn.signal.aborted) return;
    try {
      this.turn.tell(item);
    } catch (error) {
      this.#failed(error);
    }
  }
}
