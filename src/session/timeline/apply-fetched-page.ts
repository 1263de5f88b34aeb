import { endAgentInitialization } from "../agent-initialization.ts";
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

/** Merges a fetched page into the session. The one that shows the newest end of the timeline brings it up to date. */
export function applyAuthoritativeTimelineResponse({ serverId, payload, request, recoverGap }: FetchedPage): void {
  const { agentId, direction, hasNewer, mergeWindow } = payload;
  const held = readHeldTimeline(serverId, agentId);
  const { catchUpAfter, ...timeline } = processTimelineResponse({ payload, held, request });
  const isUpToDate = isTimelineResumeSnapshotAuthoritative(payload);
  sessionStore.getState().changeAgentTimeline(serverId, agentId, {
    ...timeline,
    // What comes after a page from the middle may well be held.
    ...(direction !== "before" && !mergeWindow && { newer: hasNewer }),
    synchronized: isUpToDate,
  });
  if (catchUpAfter || !timeline.record) recoverGap(agentId, catchUpAfter);
  if (isUpToDate) endAgentInitialization(serverId, agentId);
}
