import { setAgentInitializing } from "../agent-initialization.ts";
import { getInitDeferred, getInitKey, rejectInitDeferred, resolveInitDeferred } from "../initialization-waits.ts";
import { getSendingClientMessageIds } from "../message-submissions.ts";
import { withEntry } from "../preserve-identity.ts";
import { selectAgentTimelineState, type AgentTimelineState } from "../session-selectors.ts";
import { sessionStore } from "../session-store.ts";
import { isTimelineResumeSnapshotAuthoritative } from "./timeline-fetch-plans.ts";
import type { TimelinePage } from "./timeline-page.ts";
import type { TimelineCatchUpCursor, TimelineRange } from "./timeline-range.ts";
import { processTimelineResponse, type TimelineResponseResult } from "./timeline-response.ts";

interface FetchedPage {
  serverId: string;
  payload: TimelinePage;
  /** Which part of the daemon's timeline the device's own copy covers, until the timeline is synced. */
  cachedCursor: TimelineRange | undefined;
  /** Something is missing after this place. */
  recoverGap: (agentId: string, cursor: TimelineCatchUpCursor) => void;
  /** The agent is idle: what waits for that can be sent. */
  drainQueuedAgentMessage: (agentId: string) => void;
}

/** Merges a fetched page into the session, and ends the wait for it. Tells whether there was anything to merge. */
export function applyAuthoritativeTimelineResponse({
  serverId,
  payload,
  cachedCursor,
  recoverGap,
  drainQueuedAgentMessage,
}: FetchedPage): boolean {
  const { agentId } = payload;
  const session = sessionStore.getState().sessions[serverId];
  const timeline = selectAgentTimelineState(session, agentId);
  const key = getInitKey(serverId, agentId);
  const wait = getInitDeferred(key);
  const currentCursor = timeline.status === "synced" ? (timeline.range ?? undefined) : cachedCursor;
  const result = processTimelineResponse({
    payload,
    currentTail: timeline.status === "cold" ? [] : timeline.items,
    currentHead: session?.agentStreamHead.get(agentId) ?? [],
    currentCursor,
    isInitializing: session?.initializingAgents.get(agentId) === true,
    hasActiveInitDeferred: wait !== undefined,
    initRequestDirection: wait?.requestDirection ?? "tail",
    sendingClientMessageIds: getSendingClientMessageIds(session?.messageSubmissions.get(agentId)),
  });
  if (result.error) {
    if (result.clearInitializing) setAgentInitializing(serverId, agentId, false);
    if (result.initResolution === "reject") rejectInitDeferred(key, new Error(result.error));
    return false;
  }

  commitProcessedTimeline({ serverId, payload, timeline, currentCursor, result });

  for (const { cursor } of result.sideEffects) recoverGap(agentId, cursor);
  if (result.clearInitializing) setAgentInitializing(serverId, agentId, false);
  const agent = session?.agents.get(agentId) ?? session?.agentDetails.get(agentId);
  if (isTimelineResumeSnapshotAuthoritative(payload) && agent?.turn.phase === "idle") drainQueuedAgentMessage(agentId);
  if (result.initResolution === "resolve") resolveInitDeferred(key);
  return true;
}

function commitProcessedTimeline({
  serverId,
  payload,
  timeline,
  currentCursor,
  result,
}: Pick<FetchedPage, "serverId" | "payload"> & {
  timeline: AgentTimelineState;
  currentCursor: TimelineRange | undefined;
  result: TimelineResponseResult;
}): void {
  const { agentId, direction, hasNewer } = payload;
  const { acknowledgedClientMessageIds } = result;
  const actions = sessionStore.getState();
  if (result.commit === "discard") {
    if (acknowledgedClientMessageIds.length > 0) {
      actions.setAgentStreamState(serverId, agentId, { acknowledgedClientMessageIds });
    }
    if (direction !== "before") {
      actions.setAgentTimelineHasNewer(serverId, (agents) => withEntry(agents, agentId, hasNewer));
    }
    return actions.markAgentHistorySynchronized(serverId, agentId);
  }
  const hadNewer = timeline.status === "synced" && timeline.newer === "available";
  actions.applyAgentTimelineResponseState(serverId, agentId, {
    items: result.tail,
    head: result.head,
    range: result.cursorChanged ? result.cursor : currentCursor,
    older: result.older,
    newer: direction === "before" ? hadNewer : hasNewer,
    synchronized: isTimelineResumeSnapshotAuthoritative(payload),
    acknowledgedClientMessageIds,
  });
}
