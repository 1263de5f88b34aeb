import { setAgentInitializing } from "../agent-initialization.ts";
import { getInitDeferred, getInitKey, rejectInitDeferred, resolveInitDeferred } from "../initialization-waits.ts";
import { sessionStore } from "../session-store.ts";
import { readHeldTimeline } from "./held-timeline.ts";
import { isTimelineResumeSnapshotAuthoritative } from "./timeline-fetch-plans.ts";
import type { TimelinePage } from "./timeline-page.ts";
import { processTimelineResponse, type TimelinePageRequest } from "./timeline-response.ts";
import type { TimelineCatchUpCursor } from "./timeline-range.ts";

interface FetchedPage {
  serverId: string;
  payload: TimelinePage;
  request: TimelinePageRequest;
  /** Something is missing after this place. */
  recoverGap: (agentId: string, cursor: TimelineCatchUpCursor | undefined) => void;
}

/** Merges a fetched page into the session, and ends the wait for it. Tells whether the host had an answer. */
export function applyAuthoritativeTimelineResponse({ serverId, payload, request, recoverGap }: FetchedPage): boolean {
  const { agentId, direction, hasNewer } = payload;
  const session = sessionStore.getState().sessions.get(serverId);
  const key = getInitKey(serverId, agentId);
  const wait = getInitDeferred(key);
  const { initResolution, clearInitializing, error, catchUpAfter, ...timeline } = processTimelineResponse({
    payload,
    held: readHeldTimeline(serverId, agentId),
    request,
    isInitializing: session?.initializingAgents.get(agentId) === true,
    hasActiveInitDeferred: wait !== undefined,
    initRequestDirection: wait?.requestDirection ?? "tail",
  });
  if (error) {
    if (clearInitializing) setAgentInitializing(serverId, agentId, false);
    if (initResolution === "reject") rejectInitDeferred(key, new Error(error));
    return false;
  }

  const isUpToDate = isTimelineResumeSnapshotAuthoritative(payload);
  sessionStore.getState().changeAgentTimeline(serverId, agentId, {
    ...timeline,
    ...(direction !== "before" && { newer: hasNewer }),
    synchronized: isUpToDate,
  });

  if (catchUpAfter || !timeline.record) recoverGap(agentId, catchUpAfter);
  if (clearInitializing) setAgentInitializing(serverId, agentId, false);
  if (initResolution === "resolve") resolveInitDeferred(key);
  return true;
}
