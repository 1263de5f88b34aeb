import type { AgentStreamEvent } from "../../protocol/stream-events.ts";
import type { AgentTimelineCursor, AgentTimelineItem } from "../../protocol/timeline-items.ts";
import type { StreamItem, StreamLanes, UserMessageItem } from "./stream-item.ts";
import {
  continuesMessage,
  createEchoedUserMessage,
  finalizeActiveThoughts,
  originOf,
  reduceStreamUpdate,
} from "./stream-reducer.ts";
import {
  placeCanonicalUserMessageAtTail,
  reconcileCanonicalUserTurnMembership,
  upsertUserMessageAcrossStream,
} from "./user-message-matching.ts";

interface StreamEventInput extends StreamLanes {
  event: AgentStreamEvent;
  timestamp: Date;
  timelineCursor?: AgentTimelineCursor;
  /** "live", the default: from the subscription. "canonical": from a fetched page. */
  source?: "live" | "canonical";
  /** Where an echoed prompt goes that this client did not send; by default into the tail. */
  unmatchedUserMessageInsert?: "tail" | "head";
  /** Ids besides those of the tail that a new message must not take. */
  reservedItemIds?: Pick<ReadonlySet<string>, "has">;
}

export interface StreamEventResult extends StreamLanes {
  changedTail: boolean;
  changedHead: boolean;
  /** The prompts from here that the event confirmed; only an echoed prompt has them. */
  acknowledgedClientMessageIds?: string[];
}

/**
 * Folds one event into an agent's lanes. Text grows in the head, so that a streamed word touches nothing that is
 * settled; whatever ends a text moves the head into the tail.
 */
export function applyStreamEvent(input: StreamEventInput): StreamEventResult {
  const { event, timestamp, timelineCursor, source } = input;
  if (event.type === "timeline" && event.item.type === "user_message") {
    const origin = originOf(event, timestamp, timelineCursor);
    const listLength = input.tail.length + input.head.length;
    return placeEchoedUserMessage(input, createEchoedUserMessage(event.item, origin, listLength));
  }
  const item = event.type === "timeline" ? event.item : undefined;

  let { tail, head } = input;
  if (head.length > 0 && endsHead(event, head)) {
    tail = flushHeadToTail(tail, head);
    head = [];
  }
  const last = tail.at(-1);
  if (last && head.length === 0 && resumes(last, item)) {
    tail = tail.slice(0, -1);
    head = [last];
  }
  if (item?.type === "assistant_message" || item?.type === "reasoning") {
    // A later segment must not take the id of an earlier one in the tail.
    const startsMessage = item.type === "assistant_message" && !head.some(({ kind }) => kind === "assistant_message");
    const reservedItemIds = startsMessage
      ? { has: (id: string) => input.reservedItemIds?.has(id) || tail.some((held) => held.id === id) }
      : undefined;
    head = reduceStreamUpdate(head, event, timestamp, { source, timelineCursor, reservedItemIds });
  } else {
    tail = reduceStreamUpdate(tail, event, timestamp, { source, timelineCursor });
  }
  return { tail, head, changedTail: tail !== input.tail, changedHead: head !== input.head };
}

/** The tail with the head at its end. An item that the tail has already is not added again. */
export function flushHeadToTail(tail: StreamItem[], head: StreamItem[]): StreamItem[] {
  const added = finalizeActiveThoughts(head).filter(({ id }) => !tail.some((held) => held.id === id));
  return added.length > 0 ? [...tail, ...added] : tail;
}

/** Whether a settled text goes on: nothing came after it, though a call above it may have told something meanwhile. */
function resumes(last: StreamItem, item: AgentTimelineItem | undefined): boolean {
  if (item?.type === "reasoning") return last.kind === "thought";
  return item?.type === "assistant_message" && continuesMessage(last, item.messageId);
}

/** Whether the event ends the text that grows in the head. */
function endsHead(event: AgentStreamEvent, head: StreamItem[]): boolean {
  if (event.type !== "timeline") return ["turn_completed", "turn_failed", "turn_canceled"].includes(event.type);
  const { item } = event;
  const open = head.findLast(({ kind }) => kind === "assistant_message" || kind === "thought");
  if (item.type === "assistant_message") return !continuesMessage(open, item.messageId);
  if (item.type === "reasoning") return open?.kind !== "thought";
  return item.type !== "compaction";
}

function placeEchoedUserMessage(
  { tail, head, unmatchedUserMessageInsert }: StreamEventInput,
  echo: UserMessageItem,
): StreamEventResult {
  const hasContent = echo.text.trim() !== "";
  let lanes: StreamLanes;
  let placed: { message: UserMessageItem; matched: boolean } | null;
  if (unmatchedUserMessageInsert === "head") {
    const insert = hasContent ? "head" : "none";
    const upsert = upsertUserMessageAcrossStream({ tail, head, message: echo, insert, presentation: "existing" });
    lanes = upsert;
    placed = upsert.location;
  } else {
    const { items, ...rest } = placeCanonicalUserMessageAtTail(flushHeadToTail(tail, head), echo, hasContent);
    lanes = { tail: items, head: head.length > 0 ? [] : head };
    placed = rest;
  }
  const { clientMessageId, turnId } = echo;
  const inTurn = (items: StreamItem[]) =>
    clientMessageId ? reconcileCanonicalUserTurnMembership(items, clientMessageId, turnId) : items;
  const settled = { tail: inTurn(lanes.tail), head: inTurn(lanes.head) };
  const acknowledged = placed?.matched ? placed.message.clientMessageId : undefined;
  return {
    ...settled,
    changedTail: settled.tail !== tail,
    changedHead: settled.head !== head,
    acknowledgedClientMessageIds: acknowledged ? [acknowledged] : [],
  };
}
