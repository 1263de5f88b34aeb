import { withHotEntry } from "../layered-map.ts";
import { selectAgentTimelineState } from "../session-selectors.ts";
import type { SessionStore } from "../session-store.ts";
import type { AgentStreamFoldResult, AgentStreamSnapshot } from "./live-events.ts";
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
  recoverTimelineGap: (agentId: string, cursor: TimelineCatchUpCursor) => void;
  onCommitted?: (agentId: string) => void;
}): AgentStreamReducerQueue {
  return createAgentStreamReducerQueue({
    scheduleFlush: scheduleAgentStreamReducerFlush,
    getSnapshot: (agentId) => readSnapshot(store, serverId, agentId),
    commit(agentId, result) {
      writeResult(store, serverId, agentId, result);
      onCommitted?.(agentId);
      for (const { cursor } of result.sideEffects) recoverTimelineGap(agentId, cursor);
    },
  });
}

function readSnapshot(store: SessionStore, serverId: string, agentId: string): AgentStreamSnapshot {
  const session = store.getState().sessions[serverId];
  const timeline = selectAgentTimelineState(session, agentId);
  const isSynced = timeline.status === "synced";
  return {
    currentTail: timeline.status === "cold" ? [] : timeline.items,
    currentHead: session?.agentStreamHead.get(agentId) ?? [],
    currentCursor: isSynced ? timeline.range : null,
    hasAuthoritativeBaseline: isSynced,
    isDetached: isSynced && timeline.newer === "available",
  };
}

function writeResult(store: SessionStore, serverId: string, agentId: string, result: AgentStreamFoldResult): void {
  const { tail, head, changedTail, changedHead, cursor, cursorChanged, taskSnapshot } = result;
  const { acknowledgedClientMessageIds } = result;
  const { setAgentStreamState, setAgentTimelineCursor } = store.getState();
  if (changedTail || changedHead || taskSnapshot || acknowledgedClientMessageIds.length > 0) {
    setAgentStreamState(serverId, agentId, {
      ...(changedTail && { tail }),
      ...(changedHead && { head }),
      ...(taskSnapshot && { taskSnapshot }),
      acknowledgedClientMessageIds,
    });
  }
  if (!cursorChanged || !cursor) return;
  setAgentTimelineCursor(serverId, (cursors) => {
    const stored = cursors.get(agentId);
    // Whoever heard of the first write may have brought a page in, which reaches further.
    const isCovered = stored?.epoch === cursor.epoch && cursor.endSeq <= stored.endSeq;
    return isCovered ? cursors : withHotEntry(cursors, agentId, cursor);
  });
}
