import type { z } from "zod";
import type { AgentStreamEvent } from "../../protocol/stream-events.ts";
import type {
  ProviderSubagentDescriptor,
  ProviderSubagentTimelineResponseMessageSchema,
  ProviderSubagentUpdateMessageSchema,
} from "../../protocol/timeline-messages.ts";
import { applyStreamEvent } from "../timeline/apply-stream-event.ts";
import { processAgentStreamEvent } from "../timeline/live-events.ts";
import type { StreamLanes } from "../timeline/stream-item.ts";
import type { TimelineRange } from "../timeline/timeline-range.ts";
import { processTimelineResponse } from "../timeline/timeline-response.ts";

export type ProviderSubagentUpdate = z.infer<typeof ProviderSubagentUpdateMessageSchema>["payload"];
export type ProviderSubagentPage = z.infer<typeof ProviderSubagentTimelineResponseMessageSchema>["payload"];

export interface ProviderSubagentTimeline extends StreamLanes {
  /** Null before anything came. */
  epoch: string | null;
  /** The highest number that has come, even when its item had to be held back. */
  lastSeq: number;
  hasOlder: boolean;
  /** What the host stands for; absent until a page has come. */
  cursor?: TimelineRange | undefined;
  /** Something is missing: the newest page has to be fetched again. */
  needsRefresh: boolean;
}

const empty: ProviderSubagentTimeline = {
  tail: [],
  head: [],
  epoch: null,
  lastSeq: 0,
  hasOlder: false,
  needsRefresh: false,
};

function providerSubagentTerminalEvent({ status, provider }: ProviderSubagentDescriptor): AgentStreamEvent | null {
  switch (status) {
    case "running":
      return null;
    case "failed":
      return { type: "turn_failed", provider, error: "Subagent failed" };
    case "canceled":
      return { type: "turn_canceled", provider, reason: "canceled" };
    default:
      return { type: "turn_completed", provider };
  }
}

/** Once a subagent has ended, nothing of it streams any more. */
export function settleTimeline(
  timeline: ProviderSubagentTimeline,
  descriptor: ProviderSubagentDescriptor | undefined,
): ProviderSubagentTimeline {
  const event = descriptor && providerSubagentTerminalEvent(descriptor);
  if (!event) return timeline;
  const { tail, head } = timeline;
  const settled = applyStreamEvent({ tail, head, event, timestamp: new Date(descriptor.updatedAt) });
  return settled.changedTail || settled.changedHead
    ? { ...timeline, tail: settled.tail, head: settled.head }
    : timeline;
}

/** The same timeline when the item is of another epoch, or came before. */
export function addLiveItem(
  known: ProviderSubagentTimeline | undefined,
  { provider, item, timestamp, seq, epoch }: Extract<ProviderSubagentUpdate, { kind: "timeline" }>,
): ProviderSubagentTimeline | undefined {
  const current = known ?? empty;
  if ((current.epoch ?? epoch) !== epoch || seq <= current.lastSeq) return known;
  const { tail, head, cursor, sideEffects } = processAgentStreamEvent({
    event: { type: "timeline", provider, item },
    timestamp: new Date(timestamp),
    seq,
    epoch,
    currentTail: current.tail,
    currentHead: current.head,
    currentCursor: current.cursor ?? null,
    hasAuthoritativeBaseline: current.cursor !== undefined,
  });
  const needsRefresh = current.needsRefresh || sideEffects.length > 0;
  return { ...current, tail, head, epoch, lastSeq: seq, cursor: cursor ?? undefined, needsRefresh };
}

/** Null when the page tells nothing. */
export function mergePage(
  known: ProviderSubagentTimeline | undefined,
  page: ProviderSubagentPage,
): ProviderSubagentTimeline | null {
  const current = known ?? empty;
  const { provider, subagentId, epoch, reset, hasNewer } = page;
  // Without a provider, the host has nothing of the subagent.
  if (!provider) return null;
  const entries = page.rows.map(({ sourceSeqRanges = [], ...row }) => {
    const { seqStart = row.seq, seqEnd = row.seq } = row;
    return { ...row, provider, seqStart, seqEnd, sourceSeqRanges, collapsed: [] };
  });
  const hasEntries = entries.length > 0;
  const firstSeq = Math.min(...entries.map(({ seqStart }) => seqStart));
  const lastSeq = Math.max(...entries.map(({ seqEnd }) => seqEnd));
  const isFirst = !current.cursor;
  const result = processTimelineResponse({
    payload: {
      ...page,
      agentId: subagentId,
      agent: null,
      projection: "projected",
      entries,
      startCursor: page.startCursor ?? (hasEntries ? { epoch, seq: firstSeq } : null),
      endCursor: page.endCursor ?? (hasEntries ? { epoch, seq: lastSeq } : null),
    },
    currentTail: current.tail,
    currentHead: current.head,
    currentCursor: current.cursor,
    isInitializing: isFirst,
    hasActiveInitDeferred: isFirst,
    initRequestDirection: "tail",
    sendingClientMessageIds: [],
  });
  const cursor = result.cursor ?? undefined;
  const endSeq = cursor?.endSeq ?? 0;
  return {
    tail: result.tail,
    head: result.head,
    epoch,
    lastSeq: reset || epoch !== current.epoch ? endSeq : Math.max(current.lastSeq, endSeq),
    cursor,
    hasOlder: result.older === "unchanged" ? current.hasOlder : result.older === "available",
    needsRefresh: result.sideEffects.length > 0 && (hasNewer || current.lastSeq > endSeq),
  };
}
