/*
 * Turns agent events into a list of conversation items, one event at a time. Each event gets its
 * origin first, then the case for its item type returns the next list, and at the end open
 * thoughts are closed unless the event was reasoning itself. Text chunks join the open item where
 * they can, while compactions and plugin items look for an earlier item to update. Order matters,
 * since what a chunk joins depends on the items before it. Callers must go on with the list that
 * is returned.
 */
import { mapUnlessSame } from "../../base/map-unless-same.ts";
import type { AgentStreamEvent } from "../../protocol/stream-events.ts";
import type { AgentTimelineCursor, AgentTimelineItem } from "../../protocol/timeline-items.ts";
import { completeCompaction } from "./compaction.ts";
import {
  type AssistantMessageItem,
  extendItem,
  type ItemOrigin,
  replaceItem,
  type StreamItem,
  type UserMessageItem,
} from "./stream-item.ts";
import { createAssistantItemId, createUniqueTimelineId, streamTimelineItemIdentity } from "./stream-item-id.ts";
import { appendTodoList } from "./task-lists.ts";
import { reduceTimelineToolCall } from "./tool-calls.ts";
import { createUserMessage } from "./user-message.ts";
import { reconcileCanonicalUserTurnMembership, upsertUserMessage } from "./user-message-matching.ts";

export interface StreamUpdateOptions {
  /** "live", the default: from the subscription. "canonical": from a fetched page. */
  source?: "live" | "canonical";
  /** Ids that a new assistant message must not take. */
  reservedItemIds?: Pick<ReadonlySet<string>, "has">;
  /** Where the event stands in the daemon's timeline. */
  timelineCursor?: AgentTimelineCursor;
}

/** Folds one event into a flat list. */
export function reduceStreamUpdate(
  items: StreamItem[],
  event: AgentStreamEvent,
  timestamp: Date,
  options: StreamUpdateOptions = {},
): StreamItem[] {
  // An event outside the timeline adds no item, yet it closes a thought that is still loading.
  if (event.type !== "timeline") return finalizeActiveThoughts(items);
  const origin = originOf(event, timestamp, options.timelineCursor);
  const reduced = reduceTimelineItem(items, event.provider, event.item, origin, options);
  // Just after a reasoning event a thought may stay `loading`. With another item, say a tool call
  // that follows a thought, the thought turns `ready` in the same step.
  return event.item.type === "reasoning" ? reduced : finalizeActiveThoughts(reduced);
}

/** Folds events, oldest first, into one flat list. */
export function hydrateStreamState(
  entries: { event: AgentStreamEvent; timestamp: Date; timelineCursor?: AgentTimelineCursor }[],
  options: Omit<StreamUpdateOptions, "timelineCursor"> = {},
): StreamItem[] {
  let items: StreamItem[] = [];
  for (const { event, timestamp, timelineCursor } of entries) {
    // The entry's own cursor comes after the spread, so each event carries its own place.
    items = reduceStreamUpdate(items, event, timestamp, { ...options, timelineCursor });
  }
  // Without this, history that ends in reasoning would leave its last thought `loading`, as no
  // later event is there to close it.
  return finalizeActiveThoughts(items);
}

export function finalizeActiveThoughts(items: StreamItem[]): StreamItem[] {
  return mapUnlessSame(items, (item) =>
    item.kind === "thought" && item.status !== "ready" ? { ...item, status: "ready" } : item,
  );
}

export function originOf(
  { turnId }: { turnId?: string },
  timestamp: Date,
  timelineCursor: AgentTimelineCursor | undefined,
): ItemOrigin {
  // Missing or empty fields are left out rather than set to undefined: origins are spread into
  // items, and a key that holds undefined would overwrite a value spread before it.
  return { timestamp, ...(timelineCursor && { timelineCursor }), ...(turnId && { turnId }) };
}

/** A carriage return is never part of a text. */
export const toChunk = (text: string) => text.replaceAll("\r", "");

/** A prompt as the daemon tells of it; `listLength` is that of the list it joins. */
export function createEchoedUserMessage(
  { text, messageId, clientMessageId }: Extract<AgentTimelineItem, { type: "user_message" }>,
  origin: ItemOrigin,
  listLength: number,
): UserMessageItem {
  const chunk = toChunk(text);
  // An empty `messageId` counts as none. The id made in its place uses the trimmed text, while the
  // item keeps the blanks around it.
  const id = messageId || createUniqueTimelineId("user", chunk.trim(), origin.timestamp, listLength);
  return createUserMessage({ id, clientMessageId, messageId, ...origin, text: chunk });
}

function reduceTimelineItem(
  items: StreamItem[],
  provider: string,
  item: AgentTimelineItem,
  origin: ItemOrigin,
  options: StreamUpdateOptions,
): StreamItem[] {
  const idOf = (prefix: string, text: string) => createUniqueTimelineId(prefix, text, origin.timestamp, items.length);
  switch (item.type) {
    case "user_message":
      return appendUserMessage(items, createEchoedUserMessage(item, origin, items.length));
    case "assistant_message":
      return appendAssistantMessage(items, item, origin, options);
    case "reasoning":
      return appendThought(items, toChunk(item.text), origin, options);
    case "tool_call":
      return reduceTimelineToolCall(items, provider, item, origin);
    case "todo":
      return appendTodoList(items, provider, item.items, origin);
    case "error":
    case "notification": {
      // The default comes before the spread, so a level that the item brings wins over "error".
      const { type: sourceType, level, message } = { level: "error" as const, ...item };
      // The id is made from the message as it came, before "Unknown error" stands in for an empty
      // one. An item that already has this id is replaced, not shown twice.
      const id = idOf(sourceType, message);
      const held = items.find((other) => other.id === id);
      const shown = message || (sourceType === "error" ? "Unknown error" : "");
      return putItem(items, held, { kind: "notification", sourceType, id, ...origin, level, message: shown });
    }
    case "compaction": {
      const { type: _type, ...marker } = item;
      const { timelineCursor } = origin;
      // A completed marker first tries to close a compaction already in the list. If that yields
      // nothing, it becomes an item of its own, as a marker with another status does straight
      // away.
      const completed = marker.status === "completed" && completeCompaction(items, { ...marker, timelineCursor });
      return (
        completed || [...items, { kind: "compaction", id: idOf("compaction", marker.status), ...origin, ...marker }]
      );
    }
    case "plugin":
      return putPluginItem(items, item, origin);
  }
}

function putItem(items: StreamItem[], held: StreamItem | undefined, item: StreamItem): StreamItem[] {
  return held ? replaceItem(items, held, item) : [...items, item];
}

function appendUserMessage(items: StreamItem[], message: UserMessageItem): StreamItem[] {
  // A blank prompt is not put in the list, but its client id still goes through the reconciling of
  // turns below.
  const upserted = message.text.trim() ? upsertUserMessage(items, message) : items;
  const { clientMessageId, turnId } = message;
  return clientMessageId ? reconcileCanonicalUserTurnMembership(upserted, clientMessageId, turnId) : upserted;
}

function appendAssistantMessage(
  items: StreamItem[],
  { text, messageId }: { text: string; messageId?: string },
  origin: ItemOrigin,
  { source, reservedItemIds }: StreamUpdateOptions,
): StreamItem[] {
  const chunk = toChunk(text);
  if (!chunk) return items;
  const open = findOpenText(items, source);
  // This comes before the check for blanks: "\n\n" in the middle of an open message belongs to its
  // text, whereas blanks alone must not start a message.
  if (continuesMessage(open, messageId)) {
    return replaceItem(items, open, extendItem(open, origin, { text: open.text + chunk }));
  }
  if (!chunk.trim()) return items;
  const id = createAssistantItemId(items, messageId, chunk.trim(), origin.timestamp, reservedItemIds);
  return [...items, { kind: "assistant_message", id, ...origin, ...(messageId && { messageId }), text: chunk }];
}

/** What a chunk may go on with. Prompts that were sent from here while a text still streamed stay below it. */
function findOpenText(items: StreamItem[], source: StreamUpdateOptions["source"]): StreamItem | undefined {
  // With the items [reply "Hel", prompt], a live chunk "lo" makes the reply "Hello" above the
  // prompt. From a fetched page the order is taken as it stands, so the same chunk starts a new
  // message below the prompt. An item of another kind in between, such as a tool call, ends the
  // text either way.
  return source === "canonical" ? items.at(-1) : items.findLast(({ kind }) => kind !== "user_message");
}

/** Whether a chunk of the message `messageId`, or of one without a name, goes on with the item. */
export function continuesMessage(
  item: StreamItem | undefined,
  messageId: string | undefined,
): item is AssistantMessageItem {
  // A chunk that has an id does not join a message without one: "m1" and undefined differ.
  return item?.kind === "assistant_message" && (!messageId || item.messageId === messageId);
}

function appendThought(
  items: StreamItem[],
  chunk: string,
  origin: ItemOrigin,
  { source }: StreamUpdateOptions,
): StreamItem[] {
  if (!chunk) return items;
  const open = findOpenText(items, source);
  // A thought that is `ready` is taken up again and goes back to `loading`, for instance when an
  // event outside the timeline came between two of its chunks.
  if (open?.kind === "thought") {
    return replaceItem(items, open, extendItem(open, origin, { text: open.text + chunk, status: "loading" }));
  }
  if (!chunk.trim()) return items;
  const id = createUniqueTimelineId("thought", chunk.trim(), origin.timestamp, items.length);
  return [...items, { kind: "thought", id, ...origin, text: chunk, status: "loading" }];
}

function putPluginItem(
  items: StreamItem[],
  item: Extract<AgentTimelineItem, { type: "plugin" }>,
  origin: ItemOrigin,
): StreamItem[] {
  // The plugin's `id` and `kind` get other names, because the list item has its own fields called
  // so. What remains in `content`, `pluginId` included, is copied as it is.
  const { type: _type, id: pluginItemId, kind: itemKind, ...content } = item;
  const identity = `${item.pluginId}/${item.id}`;
  const held = items.find((other) => other.kind === "plugin" && streamTimelineItemIdentity(other) === identity);
  // An update stays in the turn that the item came in.
  const { timestamp, timelineCursor } = origin;
  // The turn is read from the held item, time and cursor from the update. If the held item has no
  // turn, the result has none either, even when the update names one.
  const place = originOf(held ?? origin, timestamp, timelineCursor);
  const id = held?.id ?? identity;
  // Built from the update's content alone: a field that the update leaves out is not carried over
  // from the held item.
  return putItem(items, held, { kind: "plugin", id, ...place, ...content, pluginItemId, itemKind });
}
