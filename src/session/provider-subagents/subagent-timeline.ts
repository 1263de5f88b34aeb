import type { z } from "zod";
import type { AgentStreamEvent } from "../../protocol/stream-events.ts";
import type { SourceSeqRange } from "../../protocol/timeline-items.ts";
import type {
  ProviderSubagentDescriptor,
  ProviderSubagentTimelineResponseMessageSchema,
  ProviderSubagentUpdateMessageSchema,
} from "../../protocol/timeline-messages.ts";
import { parseTime } from "../parse-time.ts";
import { processAgentStreamEvents } from "../timeline/live-events.ts";
import type { LiveTimelineEvent } from "../timeline/sequencing-gate.ts";
import type { StreamLanes } from "../timeline/stream-item.ts";
import { deriveStreamLanes } from "../timeline/stream-lanes.ts";
import { joinRuns } from "../timeline/timeline-entry.ts";
import type { TimelineRange } from "../timeline/timeline-range.ts";
import type { TimelineRecord } from "../timeline/timeline-record.ts";
import { processTimelineResponse } from "../timeline/timeline-response.ts";

export type ProviderSubagentUpdate = z.infer<typeof ProviderSubagentUpdateMessageSchema>["payload"];
export type ProviderSubagentPage = z.infer<typeof ProviderSubagentTimelineResponseMessageSchema>["payload"];

/** What is held of a subagent's conversation. `tail` and `head` follow from the record. */
export interface ProviderSubagentTimeline extends StreamLanes {
  record: TimelineRecord | undefined;
  cursor: TimelineRange | undefined;
  /** What came before its turn. */
  waiting: readonly LiveTimelineEvent[];
  /** The highest number that has come, even when its item had to be held back. */
  lastSeq: number;
  hasOlder: boolean;
  /** Something is missing: the newest page has to be fetched again. */
  needsRefresh: boolean;
}

const none: StreamLanes = { tail: [], head: [] };

/** How many events are kept while the subagent is not on screen. The next page has them all. */
const MAX_WAITING = 100;

function take(
  held: Pick<ProviderSubagentTimeline, "lastSeq" | "hasOlder">,
  record: TimelineRecord | undefined,
  events: readonly LiveTimelineEvent[],
): ProviderSubagentTimeline {
  const folded = processAgentStreamEvents({ record, submissions: [] }, events);
  const waiting = folded.waiting.slice(-MAX_WAITING);
  const lanes = folded.record ? deriveStreamLanes(folded.record, []) : none;
  const cursor = folded.record?.range;
  return { ...held, record: folded.record, cursor, waiting, needsRefresh: waiting.length > 0, ...lanes };
}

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
  if (!event || timeline.head.length === 0) return timeline;
  return take(timeline, timeline.record, [...timeline.waiting, { event, timestamp: new Date(descriptor.updatedAt) }]);
}

/** Events of another epoch are not taken until a page has told of it. */
export function epochOf(timeline: ProviderSubagentTimeline | undefined): string | undefined {
  return timeline?.cursor?.epoch ?? timeline?.waiting[0]?.epoch;
}

/** The same timeline when the item is of another epoch, or came before. */
export function addLiveItem(
  known: ProviderSubagentTimeline | undefined,
  { provider, item, timestamp, seq, epoch }: Extract<ProviderSubagentUpdate, { kind: "timeline" }>,
): ProviderSubagentTimeline | undefined {
  const { lastSeq = 0, hasOlder = false, waiting = [] } = known ?? {};
  const isOther = (epochOf(known) ?? epoch) !== epoch;
  if (isOther || seq <= lastSeq) return known;
  const live: LiveTimelineEvent = {
    event: { type: "timeline", provider, item },
    timestamp: parseTime(timestamp) ?? new Date(),
    seq,
    epoch,
  };
  // Events from the first one on are complete.
  const isBeginning = !known?.record && seq === 1;
  const record = isBeginning ? { range: { epoch, startSeq: 1, endSeq: 0 }, entries: [], open: null } : known?.record;
  return take({ lastSeq: seq, hasOlder }, record, [...waiting, live]);
}

/** Hosts may leave out which part of the timeline a page holds. */
function readCursors(
  { direction, epoch, startCursor, endCursor, hasNewer, window }: ProviderSubagentPage,
  entries: readonly { seqStart: number; seqEnd: number; sourceSeqRanges: readonly SourceSeqRange[] }[],
  held: TimelineRange | undefined,
) {
  if (entries.length === 0) return { startCursor: startCursor ?? null, endCursor: endCursor ?? null };
  // A page that goes on from what is held also brings news of earlier entries.
  const next = direction === "after" && held ? held.endSeq + 1 : undefined;
  const first = next ?? Math.min(...entries.map(({ seqStart }) => seqStart));
  const ends = entries.map(({ seqEnd, sourceSeqRanges }) => {
    // Further news of an entry can lie beyond what the next page is still to bring.
    const news = next !== undefined && hasNewer && joinRuns([], sourceSeqRanges).find(({ endSeq }) => endSeq >= next);
    return news ? news.endSeq : seqEnd;
  });
  // The last thing to happen may be news of an earlier entry, too.
  const last = Math.max(...ends, hasNewer || direction === "before" ? 0 : window.maxSeq);
  return { startCursor: startCursor ?? { epoch, seq: first }, endCursor: endCursor ?? { epoch, seq: last } };
}

/** Null when the page tells nothing. */
export function mergePage(
  known: ProviderSubagentTimeline | undefined,
  page: ProviderSubagentPage,
): ProviderSubagentTimeline | null {
  const { provider, subagentId, epoch } = page;
  // Without a provider, the host has nothing of the subagent.
  if (!provider) return null;
  const entries = page.rows.map(({ sourceSeqRanges = [], ...row }) => {
    const { seqStart = row.seq, seqEnd = row.seq } = row;
    return { ...row, provider, seqStart, seqEnd, sourceSeqRanges, collapsed: [] };
  });
  const held = known?.cursor?.epoch === epoch ? known.cursor : undefined;
  const { startCursor, endCursor } = readCursors(page, entries, held);
  const result = processTimelineResponse({
    payload: {
      ...page,
      agentId: subagentId,
      agent: null,
      projection: "projected",
      entries,
      startCursor,
      endCursor,
    },
    held: { record: known?.record, submissions: [] },
    // A host that has lost what was held says so.
    request: { heldUpTo: page.reset ? held : undefined, acceptedClientMessageIds: [] },
  });
  const { record, older } = result;
  const hasOlder = older === "unchanged" ? known?.hasOlder === true : older === "available";
  // The page was asked for after these had come; what it lacks of another timeline is gone.
  const waiting = (known?.waiting ?? []).filter((live) => live.epoch === undefined || live.epoch === epoch);
  const endSeq = record?.range.endSeq ?? 0;
  const lastSeq = held && !page.reset ? Math.max(known!.lastSeq, endSeq) : endSeq;
  const timeline = take({ lastSeq, hasOlder }, record, waiting);
  // What contradicted the page is held no longer.
  return held && endSeq < held.endSeq ? { ...timeline, needsRefresh: true } : timeline;
}
