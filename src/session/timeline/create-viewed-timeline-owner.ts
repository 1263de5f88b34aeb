import { endAgentInitialization, fetchInitializingAgent } from "../agent-initialization.ts";
import { applyAuthoritativeTimelineResponse } from "./apply-fetched-page.ts";
import { readHeldTimeline } from "./held-timeline.ts";
import { getNextRetryDelayMs } from "./catch-up-decision.ts";
import { createSessionAgentStreamReducerQueue } from "./stream-reducer-queue.ts";
import {
  isTimelineResumeSnapshotAuthoritative,
  planTimelineTailFetch,
  type TimelineFetchPlan,
} from "./timeline-fetch-plans.ts";
import type { TimelinePage } from "./timeline-page.ts";
import type { ViewedTimelineOwner } from "./viewed-timeline-owner.ts";
import { createViewedTimelineSync, type ViewedTimelinePorts } from "./viewed-timelines.ts";

/** An echo is on its way for so long at most, unless the message was taken back meanwhile. */
const ECHO_PATIENCE_MS = 1000;

/** The device's own copy of a host's timelines. */
export interface TimelineReplica {
  /** Paints what is kept of an agent's timeline, unless something of it is held already. */
  prepare(agentId: string): Promise<void>;
  /** The timeline has changed: keeps it. */
  timelineUpdated(agentId: string): void;
}

interface ViewedTimelineOwnerOptions extends Pick<
  ViewedTimelinePorts,
  "observe" | "reportError" | "replaceDemandedAgentIds" | "onCatchUpEnded"
> {
  serverId: string;
  replica: TimelineReplica;
  /** Asks the host. */
  requestPage: (agentId: string, plan: TimelineFetchPlan) => Promise<TimelinePage>;
}

/** Joins all through which the timelines of a host reach the store: what streams in, pages, and the device's own copy. */
export function createViewedTimelineOwner({
  serverId,
  replica,
  requestPage,
  ...ports
}: ViewedTimelineOwnerOptions): ViewedTimelineOwner {
  /** Counts the pages that were asked for. */
  let lastRequest = 0;
  /** Which request told to which epoch an agent's timeline belongs. */
  const epochTold = new Map<string, number>();
  let isDisposed = false;

  const sync = createViewedTimelineSync({
    ...ports,
    prepare: (agentId) => replica.prepare(agentId),
    readCursor: (agentId) => readHeldTimeline(serverId, agentId).record?.range,
    isBehind: (agentId) => queue.isWaiting(agentId),
    fetchPage: (agentId, plan) => fetchInitializingAgent({ serverId, agentId, plan }, () => fetchPage(agentId, plan)),
    fetchLatestTail: (agentId) => fetchPage(agentId, planTimelineTailFetch()),
    onCatchUpEnded(agentId) {
      // Whoever leaves early leaves nothing waiting for the rest.
      endAgentInitialization(serverId, agentId);
      ports.onCatchUpEnded(agentId);
    },
    beforeDisposal() {
      queue.dispose({ flush: true });
      isDisposed = true;
    },
  });
  const recoverGap = sync.recoverGap.bind(sync);
  const onCommitted = (agentId: string) => replica.timelineUpdated(agentId);
  const queue = createSessionAgentStreamReducerQueue({
    serverId,
    recoverTimelineGap: recoverGap,
    onCommitted,
  });

  async function fetchPage(agentId: string, plan: TimelineFetchPlan): Promise<TimelinePage> {
    const requestNumber = ++lastRequest;
    const { record, submissions } = readHeldTimeline(serverId, agentId);
    const accepted = submissions.filter(({ status }) => status === "accepted");
    const early = queue.read(agentId);
    const page = await requestPage(agentId, plan);
    if (isDisposed) return page;

    queue.flushAgent(agentId);
    applyAuthoritativeTimelineResponse({
      serverId,
      payload: page,
      request: {
        heldUpTo: record?.range,
        acceptedClientMessageIds: accepted.map(({ clientMessageId }) => clientMessageId),
        isOutdated: requestNumber < (epochTold.get(agentId) ?? 0),
      },
      recoverGap,
    });
    epochTold.set(agentId, Math.max(requestNumber, epochTold.get(agentId) ?? 0));
    onCommitted(agentId);
    // Events that came together with the page waited for it.
    queue.flushAgent(agentId);
    if (isTimelineResumeSnapshotAuthoritative(page)) queue.forget(agentId, early);
    return page;
  }

  /** Asks again until a page answers that was asked for after the host had taken the message. */
  function expectMessage(agentId: string, clientMessageId: string, delayMs = ECHO_PATIENCE_MS): void {
    setTimeout(() => {
      const { record, submissions } = readHeldTimeline(serverId, agentId);
      if (isDisposed || !submissions.some((each) => each.clientMessageId === clientMessageId)) return;
      recoverGap(agentId, record?.range);
      expectMessage(agentId, clientMessageId, getNextRetryDelayMs(delayMs));
    }, delayMs);
  }

  return Object.assign(sync, { fetchPage, expectMessage, enqueueStreamEvent: queue.enqueue.bind(queue) });
}
