import type { ToolCallUpdate } from "@agentclientprotocol/sdk";
import { newId } from "../../../src/base/random.ts";
import type { ToolCallTimelineItem } from "../../../src/protocol/timeline-items.ts";
import { describeToolCall, type FindTerminal } from "./describe-tool-call.ts";

/**
 * How long a call waits with its next report, in milliseconds. Each holds all of its output, and goes to everyone who
 * looks on: the longer they are, the fewer there have to be.
 */
function findRest(report: readonly ToolCallTimelineItem[]): number {
  return 200 + JSON.stringify(report).length / 20;
}

/** The calls of one turn, put together from reports that carry only what has changed. */
export class ToolCalls {
  readonly #tell: (item: ToolCallTimelineItem) => void;
  readonly #findTerminal: FindTerminal;
  /** Agents number their calls anew in each session, and the conversation goes on. */
  readonly #prefix = newId();
  readonly #calls = new Map<string, ToolCallUpdate>();
  /** Of the calls with news that is still to be told. */
  readonly #timers = new Map<string, NodeJS.Timeout>();

  constructor(tell: (item: ToolCallTimelineItem) => void, findTerminal: FindTerminal) {
    this.#tell = tell;
    this.#findTerminal = findTerminal;
  }

  /** Gives the call as it is now. */
  report(update: ToolCallUpdate): ToolCallTimelineItem {
    const { toolCallId } = update;
    const before = this.#calls.get(toolCallId);
    const news = Object.fromEntries(
      Object.entries(update).filter(([, value]) => value !== undefined && value !== null),
    );
    const call: ToolCallUpdate = { ...before, ...news, toolCallId };
    this.#calls.set(toolCallId, call);
    if (before && before.status === call.status) this.#tellLater(toolCallId);
    else this.#tellNow(toolCallId);
    return this.#describe(call)[0]!;
  }

  /** There is something new in a terminal: the calls that show it have to be told again. */
  refreshTerminal(terminalId: string): void {
    for (const { toolCallId, content } of this.#calls.values()) {
      if (content?.some((part) => part.type === "terminal" && part.terminalId === terminalId)) {
        this.#tellLater(toolCallId);
      }
    }
  }

  /** The turn is over. Calls whose end was never reported are told to have ended like this. */
  end(status: "completed" | "canceled"): void {
    for (const timer of this.#timers.values()) clearTimeout(timer);
    for (const [id, call] of this.#calls) {
      for (const item of this.#describe(call)) {
        if (item.status === "running") this.#tell({ ...item, status, error: null });
        else if (this.#timers.has(id)) this.#tell(item);
      }
    }
    this.#calls.clear();
    this.#timers.clear();
  }

  #describe(call: ToolCallUpdate): ToolCallTimelineItem[] {
    const toolCallId = `${this.#prefix} ${call.toolCallId}`;
    return describeToolCall({ ...call, toolCallId }, this.#findTerminal);
  }

  #tellNow(id: string): void {
    clearTimeout(this.#timers.get(id));
    this.#timers.delete(id);
    const call = this.#calls.get(id);
    if (call) for (const item of this.#describe(call)) this.#tell(item);
  }

  #tellLater(id: string): void {
    const call = this.#calls.get(id);
    if (!call || this.#timers.has(id)) return;
    const rest = findRest(this.#describe(call));
    this.#timers.set(
      id,
      setTimeout(() => this.#tellNow(id), rest),
    );
  }
}
