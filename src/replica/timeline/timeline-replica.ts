import type { ReplicaCache } from "@/replica/cache/replica-cache";
import type { StoredTimeline } from "@/replica/cache/stored-timeline";
import { getSendingClientMessageIds } from "@/session/message-submissions";
import { selectAgentTimelineState } from "@/session/session-selectors";
import { sessionStore } from "@/session/session-store";
import { replaceWithCanonicalStream } from "@/session/timeline/canonical-replacement";
import type { TimelineReplica } from "@/session/timeline/create-viewed-timeline-owner";
import type { TimelineRange } from "@/session/timeline/timeline-range";

interface TimelineReplicaOptions {
  serverId: string;
  storage: Pick<ReplicaCache, "readTimeline" | "commitTimeline">;
  /** Brings the agent itself, and its workspace, into the session. */
  prepareAgent: (agentId: string) => Promise<unknown>;
}

export function createTimelineReplica(options: TimelineReplicaOptions): TimelineReplica {
  return new TimelineReplicaOwner(options);
}

class TimelineReplicaOwner implements TimelineReplica {
  readonly #options: TimelineReplicaOptions;
  /** What was painted, until the host's own word has come. */
  readonly #cachedRanges = new Map<string, TimelineRange>();
  readonly #preparations = new Map<string, Promise<void>>();

  constructor(options: TimelineReplicaOptions) {
    this.#options = options;
  }

  prepare(agentId: string): Promise<void> {
    const underWay = this.#preparations.get(agentId);
    if (underWay) return underWay;
    const preparation = this.#load(agentId).finally(() => this.#preparations.delete(agentId));
    this.#preparations.set(agentId, preparation);
    return preparation;
  }

  readRange(agentId: string): TimelineRange | undefined {
    return this.#cachedRanges.get(agentId);
  }

  timelineUpdated(agentId: string): void {
    const { serverId, storage } = this.#options;
    const session = sessionStore.getState().sessions[serverId];
    const timeline = selectAgentTimelineState(session, agentId);
    if (timeline.status === "cold") return;
    const isSynced = timeline.status === "synced";
    if (isSynced) this.#cachedRanges.delete(agentId);
    storage.commitTimeline(serverId, agentId, {
      agentId,
      items: timeline.items,
      head: session?.agentStreamHead.get(agentId),
      range: isSynced ? timeline.range : null,
      hasOlder: isSynced && timeline.older === "available",
    });
  }

  async #load(agentId: string): Promise<void> {
    const { serverId, storage, prepareAgent } = this.#options;
    const before = this.#readTimeline(agentId).status;
    if (before === "synced") return;
    const [stored] = await Promise.all([storage.readTimeline(serverId, agentId), prepareAgent(agentId)]);
    if (!stored) return;
    const now = this.#readTimeline(agentId).status;
    // Without a range nobody knows how the row hangs together with what is there: it only fills what is empty.
    const isUseful = stored.range ? now !== "synced" : before === "cold" && now === "cold";
    if (!isUseful) return;
    this.#paint(stored);
    if (stored.range) this.#cachedRanges.set(agentId, stored.range);
  }

  #readTimeline(agentId: string) {
    return selectAgentTimelineState(sessionStore.getState().sessions[this.#options.serverId], agentId);
  }

  #paint({ agentId, items, range, hasOlder }: StoredTimeline): void {
    const { serverId } = this.#options;
    const { sessions, applyAgentTimelineResponseState } = sessionStore.getState();
    const session = sessions[serverId];
    const timeline = selectAgentTimelineState(session, agentId);
    const painted = timeline.status === "cold" ? [] : timeline.items;
    const previousHead = [...painted, ...(session?.agentStreamHead.get(agentId) ?? [])];
    const epoch = previousHead.find((item) => item.timelineCursor)?.timelineCursor?.epoch ?? "";
    const { tail, head, acknowledgedClientMessageIds } = replaceWithCanonicalStream({
      canonical: items,
      previousTail: [],
      previousHead,
      sendingClientMessageIds: getSendingClientMessageIds(session?.messageSubmissions.get(agentId)),
      preserveContinuity: true,
      canonicalCoverage: range ?? { epoch, endSeq: null },
    });
    applyAgentTimelineResponseState(serverId, agentId, {
      items: tail,
      head,
      range,
      older: hasOlder ? "available" : "none",
      newer: false,
      synchronized: false,
      acknowledgedClientMessageIds,
    });
  }
}
