import { newId } from "../../../src/base/random.ts";
import { toErrorMessage } from "../../../src/base/error-message.ts";
import type { AgentTimelineItem, ToolCallTimelineItem } from "../../../src/protocol/timeline-items.ts";
import type { ToolCallDetail } from "../../../src/protocol/tool-call-detail.ts";
import { cutUnevenly } from "./cut-unevenly.ts";

type DetailOf<Type extends ToolCallDetail["type"]> = Extract<ToolCallDetail, { type: Type }>;
type CallFields = Pick<ToolCallTimelineItem, "callId" | "name" | "metadata">;

export interface WorkPlace {
  cwd: string;
  signal: AbortSignal;
  wait: (milliseconds: number) => Promise<void>;
  record: (item: AgentTimelineItem) => void;
}

/** How a call ended: with an error it has failed. */
export interface CallResult<Detail> {
  detail: Detail;
  error?: string;
}

const pieceTime = 70;

/** What a scripted agent can do. Everything is told as it happens, and stops by an error when the work is cancelled. */
export class Work {
  readonly #place: WorkPlace;
  /** The calls that have not ended, as they were told last. */
  readonly #open = new Map<string, ToolCallTimelineItem>();

  constructor(place: WorkPlace) {
    this.#place = place;
  }

  get cwd(): string {
    return this.#place.cwd;
  }

  get signal(): AbortSignal {
    return this.#place.signal;
  }

  tell(item: AgentTimelineItem): void {
    this.signal.throwIfAborted();
    this.#place.record(item);
    if (item.type !== "tool_call") return;
    if (item.status === "running") this.#open.set(item.callId, item);
    else this.#open.delete(item.callId);
  }

  pause(milliseconds: number): Promise<void> {
    return this.#place.wait(milliseconds);
  }

  async think(text: string): Promise<void> {
    await this.pause(1500);
    for (const piece of cutUnevenly(text)) {
      this.tell({ type: "reasoning", text: piece });
      await this.pause(pieceTime);
    }
  }

  /** Says one message, in markdown. */
  async say(markdown: string): Promise<void> {
    const messageId = newId();
    await this.pause(800);
    for (const piece of cutUnevenly(markdown)) {
      this.tell({ type: "assistant_message", text: piece, messageId });
      await this.pause(pieceTime);
    }
  }

  /**
   * Uses a tool. `act` does what the tool does; it can report how far it is, and gives what came out. An error that it
   * throws is the call's, and comes back as part of the result.
   */
  async call<Type extends ToolCallDetail["type"]>(
    name: string,
    detail: DetailOf<Type>,
    act: (report: (detail: DetailOf<Type>) => void, callId: string) => Promise<CallResult<DetailOf<Type>>>,
    metadata?: CallFields["metadata"],
  ): Promise<CallResult<DetailOf<Type>>> {
    const call = { callId: newId(), name, metadata };
    let latest = detail;
    const report = (news: DetailOf<Type>) => {
      latest = news;
      this.tell({ type: "tool_call", ...call, detail: latest, status: "running", error: null });
    };
    report(detail);
    const result = await act(report, call.callId).catch((error: unknown) => ({
      detail: latest,
      error: toErrorMessage(error),
    }));
    this.signal.throwIfAborted();
    const outcome = result.error
      ? { status: "failed" as const, error: { message: result.error } }
      : { status: "completed" as const, error: null };
    this.tell({ type: "tool_call", ...call, detail: result.detail, ...outcome });
    return result;
  }

  /** For when the work is cancelled: what there is to tell of the calls that will never end. */
  protected dropCalls(): ToolCallTimelineItem[] {
    const calls = [...this.#open.values()];
    this.#open.clear();
    return calls.map((call) => ({ ...call, status: "canceled", error: null }));
  }
}
