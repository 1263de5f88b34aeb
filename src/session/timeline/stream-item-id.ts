import type { AgentTimelineItem } from "../../protocol/timeline-items.ts";
import { isAgentToolCallItem, type StreamItem } from "./stream-item.ts";

function simpleHash(text: string): string {
  let hash = 0;
  for (let index = 0; index < text.length; index += 1) hash = (Math.imul(hash, 31) + text.charCodeAt(index)) | 0;
  return Math.abs(hash).toString(36);
}

/** `listLength`, that of the list which the item joins, keeps equal items of one millisecond apart. */
export function createUniqueTimelineId(prefix: string, text: string, timestamp: Date, listLength: number): string {
  return `${prefix}_${timestamp.getTime()}_${simpleHash(text)}_${listLength.toString(36)}`;
}

/** The first segment of a daemon's message takes the message's id, later ones a ":segment:" form of it. */
export function createAssistantItemId(
  items: StreamItem[],
  messageId: string | undefined,
  chunk: string,
  timestamp: Date,
  reservedItemIds?: Pick<ReadonlySet<string>, "has">,
): string {
  if (!messageId) return createUniqueTimelineId("assistant", chunk, timestamp, items.length);
  const isTaken = (id: string) => reservedItemIds?.has(id) || items.some((item) => item.id === id);
  if (!isTaken(messageId)) return messageId;
  const segment = `${messageId}:segment:${timestamp.getTime().toString(36)}`;
  let id = segment;
  for (let n = 1; isTaken(id); n += 1) id = `${segment}:${n.toString(36)}`;
  return id;
}

/** A provider may use a call id again in another turn: that is another call. */
export function agentToolCallIdentity(callId: string, turnId?: string): string {
  return turnId ? `turn:${encodeURIComponent(turnId)}/${encodeURIComponent(callId)}` : callId;
}

/** Under this later updates find the item. Null: nothing updates it by name. */
export function streamTimelineItemIdentity(item: StreamItem): string | null {
  if (isAgentToolCallItem(item)) return agentToolCallIdentity(item.payload.data.callId, item.turnId);
  return item.kind === "plugin" ? `${item.pluginId}/${item.pluginItemId}` : null;
}

/** The same for an item as the daemon sends it; a tool call's turn stands beside the item, so it is not in here. */
export function timelineItemIdentity(item: AgentTimelineItem): string | null {
  if (item.type === "tool_call") return item.callId;
  return item.type === "plugin" ? `${item.pluginId}/${item.id}` : null;
}
