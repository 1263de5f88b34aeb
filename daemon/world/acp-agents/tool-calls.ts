import type { ToolCallUpdate } from "@agentclientprotocol/sdk";
import { newId } from "../../../src/base/random.ts";
import type { ToolCallTimelineItem } from "../../../src/protocol/timeline-items.ts";
import { describeToolCall, type FindTerminal } from "./describe-tool-call.ts";

/** In milliseconds. What a tool writes meanwhile is told at one go, since each report holds all of its output. */
const restBetweenReports = 200;

/** The calls of one turn, put together from reports that carry only what has changed. */
export class ToolCalls {
  readonly #tell: (item: ToolCallTimelineItem) => void;
  readonly #findTerminal: FindTerminal;
  /** Agents number their calls anew in each session, and the conversation goes on. */
  readonly #prefix = newId();
  readonly #calls = new Map<string, ToolCallUpdate>();
  readonly #untold = new Set<string>();
  #timer: NodeJS.Timeout | undefined;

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
    clearTimeout(this.#timer);
    for (const [id, call] of this.#calls) {
      for (const item of this.#describe(call)) {
        if (item.status === "running") this.#tell({ ...item, status, error: null });
        else if (this.#untold.has(id)) this.#tell(item);
      }
    }
    this.#calls.clear();
    this.#untold.clear();
  }

  #describe(call: ToolCallUpdate): ToolCallTimelineItem[] {
    const toolCallId = `${this.#prefix} ${call.toolCallId}`;
    return describeToolCall({ ...call, toolCallId }, this.#findTerminal);
  }

  #tellNow(id: string): void {
    this.#untold.delete(id);
    const call = this.#calls.get(id);
    if (call) for (const item of this.#describe(call)) this.#tell(item);
  }

  #tellLater(id: string): void {
    this.#untold.add(id);
    this.#timer ??= setTimeout(() => {
      this.#timer = undefined;
      for (const untold of this.#untold) this.#tellNow(untold);
    }, restBetweenReports);
  }
}
