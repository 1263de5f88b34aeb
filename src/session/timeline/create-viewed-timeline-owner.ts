import { sessionStore } from "../session-store.ts";
import { applyAuthoritativeTimelineResponse } from "./apply-fetched-page.ts";
import { createSessionAgentStreamReducerQueue } from "./session-stream-queue.ts";
import type { TimelineRange } from "./timeline-range.ts";
import type { ViewedTimelineOwner } from "./viewed-timeline-owner.ts";
import { createViewedTimelineSync, type ViewedTimelinePorts } from "./viewed-timelines.ts";

/** The device's own copy of a host's timelines. */
export interface TimelineReplica {
  /** Paints what is kept of an agent's timeline, unless the host's own word is there already. */
  prepare(agentId: string): Promise<void>;
  /** Which part of the host's timeline was painted. */
  readRange(agentId: string): TimelineRange | undefined;
  /** The timeline has changed: keeps it. */
  timelineUpdated(agentId: string): void;
}

/** What the owner needs of one of the host's clients. */
export type ViewedTimelineClientPorts = Omit<ViewedTimelinePorts, "prepare" | "replaceDemandedAgentIds">;

export function createViewedTimelineOwner({
  serverId,
  replica,
  replaceDemandedAgentIds,
  drainQueuedAgentMessage,
  ports,
}: {
  serverId: string;
  replica: TimelineReplica;
  replaceDemandedAgentIds: ViewedTimelinePorts["replaceDemandedAgentIds"];
  drainQueuedAgentMessage: (agentId: string) => void;
  ports: ViewedTimelineClientPorts;
}): ViewedTimelineOwner {
  /** Their next newest page comes in place of all that is held. */
  const forcedTailAgentIds = new Set<string>();
  const sync = createViewedTimelineSync({
    ...ports,
    replaceDemandedAgentIds,
    prepare: (agentId) => replica.prepare(agentId),
    readCursor: (agentId) => replica.readRange(agentId) ?? ports.readCursor(agentId),
    fetchLatestTail(agentId) {
      forcedTailAgentIds.add(agentId);
      return ports.fetchLatestTail(agentId).finally(() => forcedTailAgentIds.delete(agentId));
    },
  });
  const recoverGap = sync.recoverGap.bind(sync);
  const disposeSync = sync.dispose.bind(sync);
  const onCommitted = (agentId: string) => replica.timelineUpdated(agentId);
  const queue = createSessionAgentStreamReducerQueue({
    serverId,
    store: sessionStore,
    recoverTimelineGap: recoverGap,
    onCommitted,
  });

  const owner: Omit<ViewedTimelineOwner, keyof typeof sync> & Pick<ViewedTimelineOwner, "dispose"> = {
    applyTimelineResponse(page) {
      const { agentId, direction } = page;
      const isForced = direction === "tail" && forcedTailAgentIds.delete(agentId);
      const isMerged = applyAuthoritativeTimelineResponse({
        serverId,
        payload: isForced ? { ...page, reset: true } : page,
        cachedCursor: replica.readRange(agentId),
        recoverGap,
        drainQueuedAgentMessage,
      });
      if (!isMerged) return;
      onCommitted(agentId);
      // Events that came together with the page waited for it.
      queue.flushAgent(agentId);
    },
    enqueueStreamEvent: (agentId, event) => queue.enqueue(agentId, event),
    flushStreamAgent: (agentId) => queue.flushAgent(agentId),
    dispose() {
      queue.dispose({ flush: true });
      disposeSync();
    },
  };
  return Object.assign(sync, owner);
}
