import { sessionStore } from "../session-store.ts";
import { readHeldTimeline } from "./held-timeline.ts";
import { processAgentStreamEvents, type AgentStreamFoldResult, type HeldTimeline } from "./live-events.ts";
import { isPlacedEvent, type LiveTimelineEvent } from "./sequencing-gate.ts";
import type { TimelineCatchUpCursor } from "./timeline-range.ts";

export interface AgentStreamReducerPorts {
  getSnapshot(agentId: string): HeldTimeline;
  /** By agent. Also called for events that changed nothing. */
  commit(results: ReadonlyMap<string, AgentStreamFoldResult>): void;
}

export type { AgentStreamReducerQueue };

/**
 * How long live events are gathered before they are folded in. This is a timer and not an animation frame: asking for a
 * frame makes the browser work out styles and layout, even when nothing of these events is drawn yet.
 */
const WAIT_MS = 48;
/**
 * At most this many events wait for earlier ones that are missing; the oldest are dropped. The page that brings the
 * missing events brings the dropped ones too.
 */
const MAX_WAITING = 1000;

/**
 * Gathers a host's live events, and folds those of each agent in at once: words stream in faster than anyone can see
 * them. One flush is scheduled at a time, for all agents.
 */
export function createAgentStreamReducerQueue(ports: AgentStreamReducerPorts): AgentStreamReducerQueue {
  return new AgentStreamReducerQueue(ports);
}

/** The queue of one host, which brings its agents' live events into the session store. */
export function createSessionAgentStreamReducerQueue({
  serverId,
  recoverTimelineGap,
  onCommitted,
}: {
  serverId: string;
  /** Something is missing after this place. */
  recoverTimelineGap: (agentId: string, cursor: TimelineCatchUpCursor | undefined) => void;
  onCommitted: (agentId: string) => void;
}): AgentStreamReducerQueue {
  return createAgentStreamReducerQueue({
    getSnapshot: (agentId) => readHeldTimeline(serverId, agentId),
    commit(results) {
      sessionStore.getState().changeAgentTimelines(serverId, results);
      for (const [agentId, { waiting, record }] of results) {
        onCommitted(agentId);
        if (waiting.length > 0) recoverTimelineGap(agentId, record?.range);
      }
    },
  });
}

class AgentStreamReducerQueue {
  readonly #ports: AgentStreamReducerPorts;
  readonly #pending = new Map<string, LiveTimelineEvent[]>();
  /** What came too early. */
  readonly #waiting = new Map<string, LiveTimelineEvent[]>();
  #nextFlush: ReturnType<typeof setTimeout> | undefined;

  constructor(ports: AgentStreamReducerPorts) {
    this.#ports = ports;
  }

  enqueue(agentId: string, event: LiveTimelineEvent): void {
    const events = this.#pending.get(agentId);
    if (events) events.push(event);
    else this.#pending.set(agentId, [event]);
    this.#nextFlush ??= setTimeout(() => {
      this.#nextFlush = undefined;
      this.flush();
    }, WAIT_MS);
  }

  flush(): void {
    this.#foldIn([...this.#pending.keys()]);
  }

  /**
   * To be called before a fetched page is merged, so that the page finds all that came before it, and again after it:
   * what came together with the page may follow on from it.
   */
  flushAgent(agentId: string): void {
    this.#foldIn([agentId]);
  }

  /** Changes the store once for all agents, since each change makes every screen check whether it is concerned. */
  #foldIn(agentIds: readonly string[]): void {
    const results = new Map<string, AgentStreamFoldResult>();
    try {
      for (const agentId of agentIds) {
        const events = this.read(agentId);
        if (events.length === 0) continue;
        this.#waiting.delete(agentId);
        this.#pending.delete(agentId);
        const result = processAgentStreamEvents(this.#ports.getSnapshot(agentId), events);
        if (result.waiting.length > 0) this.#waiting.set(agentId, result.waiting.slice(-MAX_WAITING));
        results.set(agentId, result);
      }
    } finally {
      // What went wrong with one agent costs the others nothing.
      if (this.#pending.size === 0) this.#unschedule();
      // The store's listeners may queue more, which is for the next flush.
      if (results.size > 0) this.#ports.commit(results);
    }
  }

  /** What has come of the agent and is not in its timeline yet. */
  read(agentId: string): LiveTimelineEvent[] {
    return [...(this.#waiting.get(agentId) ?? []), ...(this.#pending.get(agentId) ?? [])];
  }

  isWaiting(agentId: string): boolean {
    return this.#waiting.has(agentId);
  }

  /**
   * Gives up events that wait for their place. To be called when a page that was asked for after they came shows that
   * the timeline does not hold them.
   */
  forget(agentId: string, events: readonly LiveTimelineEvent[]): void {
    const waiting = this.#waiting.get(agentId);
    const rest = waiting?.filter((event) => !isPlacedEvent(event) || !events.includes(event));
    if (!rest || rest.length === waiting?.length) return;
    this.#waiting.delete(agentId);
    if (rest.length > 0) this.#waiting.set(agentId, rest);
    this.flushAgent(agentId);
  }

  /** With `flush` what is queued is folded in first; otherwise it is dropped. */
  dispose({ flush = false } = {}): void {
    if (flush) this.flush();
    this.#pending.clear();
    this.#waiting.clear();
    this.#unschedule();
  }

  #unschedule(): void {
    clearTimeout(this.#nextFlush);
    this.#nextFlush = undefined;
  }
}
