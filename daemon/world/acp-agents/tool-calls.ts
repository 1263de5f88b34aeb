import type { ToolCallUpdate } from "@agentclientprotocol/sdk";
import { newId } from "../../../src/base/random.ts";
import type { AgentTimelineItem, ToolCallTimelineItem } from "../../../src/protocol/timeline-items.ts";
import type { ToolCallDetail } from "../../../src/protocol/tool-call-detail.ts";
import { describeCall } from "../agents/describe-call.ts";
import { readPlan, readTodos } from "./call-facts.ts";
import { describeRequest, describeToolCall, type FindTerminal } from "./describe-tool-call.ts";

/**
 * How long a call waits with its next report, in milliseconds. Each holds all of its output, and goes to everyone who
 * looks on: the longer they are, the fewer there have to be.
 */
function findRest(report: readonly AgentTimelineItem[]): number {
  return 200 + JSON.stringify(report).length / 20;
}

type Steps = NonNullable<Extract<ToolCallDetail, { type: "sub_agent" }>["actions"]>;

/** Agents say what they leave out as null, too. */
const readNews = (update: ToolCallUpdate) =>
  Object.fromEntries(
    Object.entries(update).filter(([, value]) => value !== undefined && value !== null),
  ) as Partial<ToolCallUpdate>;

/** Before a tool has run it has no output: text in its content explains the call to the person who has to allow it. */
function withoutWords({ content, ...call }: ToolCallUpdate): ToolCallUpdate {
  const shown = content?.filter(({ type }) => type !== "content") ?? [];
  return { ...call, ...(shown.length > 0 && { content: shown }) };
}

/** Some agents name a tool first, and say only then what it is for. */
function isOnlyNamed({ status, rawInput, content = [] }: ToolCallUpdate): boolean {
  const isEmpty = typeof rawInput === "object" && rawInput !== null && Object.keys(rawInput).length === 0;
  return status === "pending" && isEmpty && content?.length === 0;
}

/** The question for the person's yes shows the plan until they have answered. Some agents name it only there. */
const isOpenPlan = ({ kind, status }: ToolCallUpdate) =>
  kind === "switch_mode" && status !== "completed" && status !== "failed";

/** The calls of one turn, put together from reports that carry only what has changed. */
export class ToolCalls {
  readonly #tell: (item: AgentTimelineItem) => void;
  readonly #findTerminal: FindTerminal;
  /** Agents number their calls anew in each session, and the conversation goes on. */
  readonly #prefix = newId();
  readonly #calls = new Map<string, ToolCallUpdate>();
  /** Of the calls with news that is still to be told. */
  readonly #timers = new Map<string, NodeJS.Timeout>();
  /** What the agents do that calls have sent off, by these calls. */
  readonly #steps = new Map<string, Steps>();
  /** The list of tasks that was told last. */
  #tasks = "";

  constructor(tell: (item: AgentTimelineItem) => void, findTerminal: FindTerminal) {
    this.#tell = tell;
    this.#findTerminal = findTerminal;
  }

  report(update: ToolCallUpdate): void {
    const { toolCallId } = update;
    const news = { ...readNews(update), toolCallId };
    const before = this.#calls.get(toolCallId);
    const status = news.status ?? before?.status;
    this.#set({ ...before, ...(status === "pending" ? withoutWords(news) : news) }, before);
  }

  /**
   * The agent wants leave for a call. Gives the call as the question is to show it. One that may be another agent's waits a
   * moment before it is told: whose it is may only be said next.
   */
  request(update: ToolCallUpdate, { mayBeOthers = false } = {}): ToolCallTimelineItem {
    const { toolCallId } = update;
    const news = withoutWords({ ...readNews(update), toolCallId });
    const before = this.#calls.get(toolCallId);
    const isKnown = before && !isOnlyNamed(before);
    const { content, rawInput } = news;
    // What the agent has reported of the call before is more exact than what its question says, except for the change
    // that it asks about.
    const call = { ...news, ...(isKnown && before), ...(content && { content }), ...(readPlan(news) && { rawInput }) };
    if (before || !mayBeOthers) this.#set(call, before);
    else {
      this.#calls.set(toolCallId, call);
      this.#tellLater(toolCallId);
    }
    return describeRequest({ ...before, ...news }, this.#findTerminal);
  }

  /** The call is none of these after all. */
  forget(toolCallId: string): void {
    clearTimeout(this.#timers.get(toolCallId));
    this.#timers.delete(toolCallId);
    this.#calls.delete(toolCallId);
  }

  /** How the conversation knows a call. */
  nameCall(toolCallId: string): string {
    return `${this.#prefix} ${toolCallId}`;
  }

  /** An agent that the call has sent off has begun with something. */
  noteStep(toolCallId: string, { name: toolName, detail }: ToolCallTimelineItem): void {
    const steps = this.#steps.get(toolCallId) ?? [];
    this.#steps.set(toolCallId, [...steps, { index: steps.length + 1, toolName, summary: describeCall(detail) }]);
    this.#tellLater(toolCallId);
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
      if (isOnlyNamed(call) || readTodos(call)) continue;
      for (const item of this.#describe(call)) {
        if (item.status === "running") this.#tell({ ...item, status, error: null });
        else if (this.#timers.has(id)) this.#tell(item);
      }
    }
    this.#calls.clear();
    this.#timers.clear();
  }

  #set(call: ToolCallUpdate, before: ToolCallUpdate | undefined): void {
    const { toolCallId } = call;
    this.#calls.set(toolCallId, call);
    if (before && before.status === call.status && !isOnlyNamed(before)) this.#tellLater(toolCallId);
    else this.#tellNow(toolCallId);
  }

  #describe(call: ToolCallUpdate): ToolCallTimelineItem[] {
    const toolCallId = this.nameCall(call.toolCallId);
    const actions = this.#steps.get(call.toolCallId);
    return describeToolCall({ ...call, toolCallId }, this.#findTerminal).map((item) =>
      actions && item.detail.type === "sub_agent" ? { ...item, detail: { ...item.detail, actions } } : item,
    );
  }

  #tellNow(id: string): void {
    clearTimeout(this.#timers.get(id));
    this.#timers.delete(id);
    const call = this.#calls.get(id);
    if (!call || isOnlyNamed(call) || isOpenPlan(call)) return;
    const todos = readTodos(call);
    if (!todos) for (const item of this.#describe(call)) this.#tell(item);
    else if (this.#tasks !== JSON.stringify(todos)) {
      this.#tasks = JSON.stringify(todos);
      this.#tell({ type: "todo", items: todos });
    }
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
