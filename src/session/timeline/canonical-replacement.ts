/*
 * Rebuilds an agent's tail and head around a canonical list. Local prompts are first matched
 * against the list, and those still on their way are put behind it. What else may stay is then
 * chosen by cursor, lane and text, merged into the tail where it is a later state of an item
 * there, and otherwise left in the head. Last, a message split between the end of the tail and the
 * start of the head is joined again.
 */
import type { AgentTimelineCursor } from "../../protocol/timeline-items.ts";
import { completeCompaction } from "./compaction.ts";
import {
  extendItem,
  isAgentToolCallItem,
  isMaybeSameMessage,
  replaceItem,
  type StreamItem,
  type StreamLanes,
} from "./stream-item.ts";
import { createAssistantItemId, streamTimelineItemIdentity } from "./stream-item-id.ts";
import { mergeAgentToolCallItem } from "./tool-calls.ts";
import { isUnreconciledLocalUserMessage } from "./user-message.ts";
import { produceUserMessage } from "./user-message-matching.ts";

/** How far into the daemon's timeline a canonical list reaches; null when it does not say. */
export interface CanonicalCoverage {
  /**
   * Sequence numbers are compared within one epoch; a cursor from another epoch never counts as
   * later.
   */
  epoch: string;
  /**
   * Inclusive: with 10, an item at 10 is covered and one at 11 is later. With null, each cursor of
   * the epoch counts as later.
   */
  endSeq: number | null;
}

/**
 * Replaces the lanes by a canonical list, from the daemon or from the device's own copy. With continuity that is an
 * earlier state of the same timeline, so what came later stays too; without, only the prompts still being sent do.
 */
export function replaceWithCanonicalStream({
  canonical,
  previousTail,
  previousHead,
  sendingClientMessageIds,
  preserveContinuity,
  canonicalCoverage,
}: {
  canonical: StreamItem[];
  previousTail: StreamItem[];
  previousHead: StreamItem[];
  /**
   * Read only without continuity, just as the coverage is read only with it.
   */
  sendingClientMessageIds: readonly string[];
  preserveContinuity: boolean;
  canonicalCoverage: CanonicalCoverage;
}): StreamLanes & { acknowledgedClientMessageIds: string[] } {
  // Holds the item objects themselves, so the lane of a held item can still be told after both
  // lanes are mixed.
  const inHead = new Set(previousHead);
  const localPrompts = previousTail.filter((item) => item.kind === "user_message" && item.clientMessageId);
  let held = [...localPrompts, ...previousHead];
  const acknowledged = new Set<string>();
  const settled = canonical.map((item) => {
    if (item.kind !== "user_message") return item;
    const { index, message, matched } = produceUserMessage(held, item, undefined, "existing");
    if (!matched) return item;
    // Each local prompt can match one canonical message at most, and a matched one must not be
    // added again below.
    held = held.toSpliced(index, 1);
    if (message.clientMessageId) acknowledged.add(message.clientMessageId);
    return message;
  });

  const isOnItsWay = (item: StreamItem) => {
    if (item.kind !== "user_message") return false;
    if (preserveContinuity) return isUnreconciledLocalUserMessage(item);
    return item.clientMessageId !== undefined && sendingClientMessageIds.includes(item.clientMessageId);
  };
  // Prompts from the old head are left out here; they pass through the candidates and so keep
  // their place among the head's texts.
  const tail = [...settled, ...held.filter((item) => !inHead.has(item) && isOnItsWay(item))];
  const last = tail.at(-1);
  // With continuity, a later cursor is enough from either lane. A head item without a cursor stays
  // too, since nothing shows that the list covers it. One with a covered cursor stays only if it
  // extends the last message.
  const candidates = held.filter((item) => {
    if (!preserveContinuity) return inHead.has(item) && isOnItsWay(item);
    if (item.timelineCursor && isAfterCanonicalCoverage(item.timelineCursor, canonicalCoverage)) return true;
    return inHead.has(item) && (!item.timelineCursor || extendsMessage(item, last));
  });
  return { ...settleHead(tail, candidates), acknowledgedClientMessageIds: [...acknowledged] };
}

function isAfterCanonicalCoverage(cursor: AgentTimelineCursor, { epoch, endSeq }: CanonicalCoverage): boolean {
  return cursor.epoch === epoch && (endSeq === null || cursor.seq > endSeq);
}

/**
 * Equal texts pass as well, since a text starts with itself.
 */
function extendsMessage(item: StreamItem, earlier: StreamItem | undefined): boolean {
  return (
    item.kind === "assistant_message" &&
    earlier?.kind === "assistant_message" &&
    isMaybeSameMessage(item, earlier) &&
    item.text.startsWith(earlier.text)
  );
}

function settleHead(canonicalTail: StreamItem[], candidates: StreamItem[]): StreamLanes {
  let tail = canonicalTail;
  // The filter also updates the tail, so each candidate is merged into the result of those before
  // it. The order of candidates matters.
  const unmerged = candidates.filter((candidate) => {
    const merged = mergeRetainedLifecycleItem(tail, candidate);
    tail = merged ?? tail;
    return !merged;
  });
  const tailIds = new Set(tail.map((item) => item.id));
  const head = unmerged.flatMap((item) => {
    // The ids are collected after the merges. Any other kind of item whose id is in the tail is
    // dropped, as the tail already has it.
    if (!tailIds.has(item.id)) return [item];
    if (item.kind !== "assistant_message") return [];
    // A later part of a message: what has the id of an earlier one would be lost on its way into the tail.
    return [{ ...item, id: createAssistantItemId(tail, item.messageId, item.text, item.timestamp) }];
  });

  const [first, ...rest] = head;
  const last = tail.at(-1);
  if (first?.kind !== "assistant_message" || last?.kind !== "assistant_message") return { tail, head };
  const goesOn = extendsMessage(first, last);
  // A message id decides when the head's item has one. Without it, neither may have an id and the
  // text must extend the earlier one.
  const isSameMessage = first.messageId ? first.messageId === last.messageId : !last.messageId && goesOn;
  let { text } = last;
  // "One" at 10 with " two" at 11 is a further part and gives "One two"; with "One two" at 11 the
  // longer text replaces it. Without a later cursor the canonical "One" stands.
  if (isSameMessage && isLaterInEpoch(first, last)) text = goesOn ? first.text : last.text + first.text;
  else if (!goesOn) return { tail, head };
  // The message leaves the tail so that it can grow in the head, and keeps its id there.
  return { tail: tail.slice(0, -1), head: [{ ...first, id: last.id, text }, ...rest] };
}

/**
 * False when either cursor is absent, as the epochs then cannot be equal.
 */
function isLaterInEpoch({ timelineCursor: later }: StreamItem, { timelineCursor: earlier }: StreamItem): boolean {
  return later !== undefined && later.epoch === earlier?.epoch && later.seq > earlier.seq;
}

/** The tail with what a later state of one of its items tells. Null: it has no such item. */
function mergeRetainedLifecycleItem(tail: StreamItem[], later: StreamItem): StreamItem[] | null {
  const identity = streamTimelineItemIdentity(later);
  const held =
    identity && tail.find((item) => item.kind === later.kind && streamTimelineItemIdentity(item) === identity);
  // Comes before the cursor check, so a plugin's item replaces its earlier state even without a
  // cursor.
  if (later.kind === "plugin") return held ? replaceItem(tail, held, later) : null;
  // Without a cursor nothing proves that this state is newer than the canonical one.
  if (!later.timelineCursor) return null;
  if (isAgentToolCallItem(later)) {
    if (!held || !isAgentToolCallItem(held)) return null;
    const { payload, timestamp, timelineCursor } = later;
    return replaceItem(tail, held, mergeAgentToolCallItem(held, payload.data, timestamp, timelineCursor));
  }
  if (later.kind === "todo_list") {
    const last = tail.at(-1);
    if (last?.kind !== "todo_list" || last.provider !== later.provider) return null;
    return replaceItem(tail, last, extendItem(last, later, { items: later.items }));
  }
  return later.kind === "compaction" && later.status === "completed" ? completeCompaction(tail, later) : null;
}
