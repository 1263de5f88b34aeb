import type { SessionStore } from "../session-store.ts";
import { readHeldTimeline } from "./held-timeline.ts";
import { createAgentStreamReducerQueue, type AgentStreamReducerQueue } from "./stream-reducer-queue.ts";
import type { TimelineCatchUpCursor } from "./timeline-range.ts";

/** Where no frames come, as in a hidden window, what streams in is folded in this often. */
const LONGEST_WAIT_MS = 48;

/** Calls back once, at the next frame or after a while. Gives what cancels it. */
function scheduleAgentStreamReducerFlush(callback: () => void): () => void {
  const hasFrames = typeof requestAnimationFrame === "function";
  const run = () => {
    cancel();
    callback();
  };
  const timer = setTimeout(run, LONGEST_WAIT_MS);
  const frame = hasFrames ? requestAnimationFrame(run) : undefined;
  function cancel() {
    clearTimeout(timer);
    if (frame !== undefined) cancelAnimationFrame(frame);
  }
  return cancel;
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
