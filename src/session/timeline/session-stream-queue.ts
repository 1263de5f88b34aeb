import type { SessionStore } from "../session-store.ts";
import { readHeldTimeline } from "./held-timeline.ts";
import { createAgentStreamReducerQueue, type AgentStreamReducerQueue } from "./stream-reducer-queue.ts";
import type { TimelineCatchUpCursor } from "./timeline-range.ts";

/** What streams in is folded in this long after the first of it has come. */
const WAIT_MS = 48;

/**
 * Calls back once, after a while. Gives what cancels it. It waits for no frame: a page that is asked for one works out its
 * styles and layout, also where nothing of what has come is drawn yet.
 */
function scheduleAgentStreamReducerFlush(callback: () => void): () => void {
  const timer = setTimeout(callback, WAIT_MS);
  return () => clearTimeout(timer);
}

/** The queue of one host, which brings its agents' live events into the session store. */
export function createSessionAgentStreamReducerQueue({
  serverId,
  store,
  recoverTimelineGap,
  onCommitted,
}: {
  serverId: string;
  store: SessionStore;
  /** Something is missing after this place. */
  recoverTimelineGap: (agentId: string, cursor: TimelineCatchUpCursor | undefined) => void;
  onCommitted?: (agentId: string) => void;
}): AgentStreamReducerQueue {
  return createAgentStreamReducerQueue({
    scheduleFlush: scheduleAgentStreamReducerFlush,
    getSnapshot: (agentId) => readHeldTimeline(store, serverId, agentId),
    commit(agentId, { waiting, ...held }) {
      store.getState().changeAgentTimeline(serverId, agentId, held);
      onCommitted?.(agentId);
      if (waiting.length > 0) recoverTimelineGap(agentId, held.record?.range);
    },
  });
}
