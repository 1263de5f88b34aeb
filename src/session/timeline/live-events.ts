import type { TodoEntry } from "../../protocol/timeline-items.ts";
import { applyStreamEvent } from "./apply-stream-event.ts";
import { processTimelineSequencingGate, type LiveTimelineEvent } from "./sequencing-gate.ts";
import { reduceStreamUpdate } from "./stream-reducer.ts";
import type { StreamItem, StreamLanes } from "./stream-item.ts";
import type { TimelineRange, TimelineSideEffect } from "./timeline-range.ts";
import { isUnreconciledLocalUserMessage } from "./user-message.ts";

/** What is held of an agent's timeline when live events come. */
export interface AgentStreamSnapshot {
  currentTail: StreamItem[];
  currentHead: StreamItem[];
  currentCursor: TimelineRange | null;
  /** The daemon stands for what is held. Otherwise it is only painted, or nothing. */
  hasAuthoritativeBaseline: boolean;
  /** The daemon has newer entries than those held: live events cannot follow on from them. */
  isDetached: boolean;
}

export interface AgentStreamFoldResult extends StreamLanes {
  changedTail: boolean;
  changedHead: boolean;
  cursor: TimelineRange | null;
  cursorChanged: boolean;
  /** The prompts from here that the events confirmed. */
  acknowledgedClientMessageIds: string[];
  /** The agent's task list, when the events told of it. */
  taskSnapshot?: TodoEntry[];
  /** Events before which something is missing. They may still follow on from a page that is on its way. */
  waiting: LiveTimelineEvent[];
  sideEffects: TimelineSideEffect[];
}

/** Folds live events, oldest first, into a timeline: each once, and none before its turn. */
export function processAgentStreamEvents({
  events,
  currentTail,
  currentHead,
  currentCursor,
  hasAuthoritativeBaseline,
  isDetached,
}: AgentStreamSnapshot & { events: readonly LiveTimelineEvent[] }): AgentStreamFoldResult {
  let lanes: StreamLanes = { tail: currentTail, head: currentHead };
  let cursor = currentCursor;
  let taskSnapshot: TodoEntry[] | undefined;
  const acknowledged = new Set<string>();
  const waiting: LiveTimelineEvent[] = [];
  for (const live of isDetached ? [] : events) {
    const gate = processTimelineSequencingGate(live, cursor, hasAuthoritativeBaseline);
    if (gate.type === "wait") waiting.push(live);
    if (gate.type !== "apply") continue;
    cursor = gate.cursor ?? cursor;
    if (gate.isAnew) lanes = keepPromptsOnTheirWay(lanes);
    const applied = hasAuthoritativeBaseline
      ? applyStreamEvent({ ...lanes, ...placed(live) })
      : applyAhead(lanes, live);
    lanes = { tail: applied.tail, head: applied.head };
    for (const id of applied.acknowledgedClientMessageIds ?? []) acknowledged.add(id);
    if (live.event.type === "timeline" && live.event.item.type === "todo") taskSnapshot = live.event.item.items;
  }
  return {
    ...lanes,
    changedTail: lanes.tail !== currentTail,
    changedHead: lanes.head !== currentHead,
    cursor,
    cursorChanged: cursor !== currentCursor,
    acknowledgedClientMessageIds: [...acknowledged],
    ...(taskSnapshot && { taskSnapshot }),
    waiting,
    sideEffects:
      waiting.length > 0 && cursor
        ? [{ type: "catch_up", cursor: { epoch: cursor.epoch, endSeq: cursor.endSeq } }]
        : [],
  };
}

/** The same for one event of a timeline that is always followed to its end. */
export function processAgentStreamEvent({
  currentTail,
  currentHead,
  currentCursor,
  hasAuthoritativeBaseline,
  ...event
}: LiveTimelineEvent & Omit<AgentStreamSnapshot, "isDetached">): AgentStreamFoldResult {
  const held = { currentTail, currentHead, currentCursor, hasAuthoritativeBaseline, isDetached: false };
  return processAgentStreamEvents({ ...held, events: [event] });
}

function placed({ event, timestamp, epoch, seq }: LiveTimelineEvent) {
  const isPlaced = event.type === "timeline" && epoch !== undefined && seq !== undefined;
  return { event, timestamp, ...(isPlaced && { timelineCursor: { epoch, seq } }) };
}

const isOnItsWay = (item: StreamItem) => item.kind === "user_message" && isUnreconciledLocalUserMessage(item);

/** A new timeline has nothing of the old one, but it will have the prompts that are being sent. */
function keepPromptsOnTheirWay({ tail, head }: StreamLanes): StreamLanes {
  return { tail: [...tail, ...head].filter(isOnItsWay), head: [] };
}

/** While nobody knows what lies between the tail and the event, all that is new gathers in the head. */
function applyAhead(
  { tail, head }: StreamLanes,
  live: LiveTimelineEvent,
): StreamLanes & { acknowledgedClientMessageIds?: string[] } {
  const { event, timestamp } = live;
  if (event.type === "timeline" && event.item.type === "user_message") {
    return applyStreamEvent({ tail, head, ...placed(live), unmatchedUserMessageInsert: "head" });
  }
  if (event.type === "timeline" && ["tool_call", "plugin", "compaction"].includes(event.item.type)) {
    // What the tail has goes on there, and keeps its place: what was told of it in between is still missing.
    const reduced = reduceStreamUpdate(tail, event, timestamp);
    if (reduced.length === tail.length) return { tail: reduced, head };
  }
  const reservedItemIds = { has: (id: string) => tail.some((item) => item.id === id) };
  const ahead = applyStreamEvent({ tail: head, head: [], ...placed(live), reservedItemIds });
  return { tail, head: ahead.changedTail || ahead.changedHead ? [...ahead.tail, ...ahead.head] : head };
}
