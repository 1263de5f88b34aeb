import type { ViewedTimelineStatus } from "./viewed-timeline-owner.ts";

type Mark = { status: "pending" | "retrying" } | { status: "error"; error: string };

/** What the screen says of the agents whose timelines are not up to date. An agent without a mark is. */
export class CatchUpStatuses {
  readonly #marks = new Map<string, Mark>();
  readonly #listeners = new Set<() => void>();

  subscribe(listener: () => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  get(agentId: string): ViewedTimelineStatus {
    return this.#marks.get(agentId)?.status ?? "ready";
  }

  getError(agentId: string): string | null {
    const mark = this.#marks.get(agentId);
    return mark?.status === "error" ? mark.error : null;
  }

  /** Tells nobody: several changes are told at once, by `notify`. */
  set(agentIds: readonly string[], mark: Mark | undefined): void {
    for (const agentId of agentIds) {
      if (mark) this.#marks.set(agentId, mark);
      else this.#marks.delete(agentId);
    }
  }

  notify(): void {
    for (const listener of this.#listeners) listener();
  }

  dispose(): void {
    this.#marks.clear();
    this.notify();
    this.#listeners.clear();
  }
}
