import type { AgentAttachment } from "../../protocol/agent-attachments.ts";
import type { AgentTimelineCursor, TodoEntry, ToolCallTimelineItem } from "../../protocol/timeline-items.ts";
import type { AttachmentMetadata } from "../attachment-metadata.ts";

/** What an item has from the event that made it. What is absent has no key. */
export interface ItemOrigin {
  /** When the event happened that made the item or last extended it. */
  timestamp: Date;
  /** Where the last event that changed the item stands in the daemon's timeline; a prompt on its way has none. */
  timelineCursor?: AgentTimelineCursor;
  turnId?: string;
}

interface StreamItemBase extends ItemOrigin {
  /** No two items of an agent have the same id, be they in its tail or its head. */
  id: string;
}

export interface UserMessageItem extends StreamItemBase {
  kind: "user_message";
  /** The id that this client gave the prompt when it sent it. */
  clientMessageId?: string;
  /** The daemon's id. */
  messageId?: string;
  text: string;
  /** Never empty, nor is `attachments`. Only the client that sent the prompt knows them. */
  images?: AttachmentMetadata[];
  attachments?: AgentAttachment[];
}

export interface AssistantMessageItem extends StreamItemBase {
  kind: "assistant_message";
  /** The daemon's id; the segments of a message that was interrupted share it. */
  messageId?: string;
  text: string;
}

export interface ThoughtItem extends StreamItemBase {
  kind: "thought";
  text: string;
  /** "loading" while it grows. */
  status: "loading" | "ready";
}

type WithoutType<Item> = Item extends unknown ? Omit<Item, "type"> : never;
/** One report of a tool call, or all of them merged. */
export type AgentToolCallData = { provider: string } & WithoutType<ToolCallTimelineItem>;

export interface ToolCallItem extends StreamItemBase {
  kind: "tool_call";
  payload: { source: "agent"; data: AgentToolCallData };
}

/** What one update of a task list changed. */
export type TaskActivity =
  | { type: "created"; count: number }
  | { type: "added" | "started" | "completed"; task: string };

export interface TodoListItem extends StreamItemBase {
  kind: "todo_list";
  provider: string;
  /** The whole list as it stood after the update. */
  items: TodoEntry[];
  activity: TaskActivity;
}

export interface NotificationItem extends StreamItemBase {
  kind: "notification";
  sourceType: "error" | "notification";
  level: "info" | "warning" | "error";
  message: string;
}

export interface CompactionItem extends StreamItemBase {
  kind: "compaction";
  status: "loading" | "completed";
  trigger?: "auto" | "manual";
  /** The size of the context before. */
  preTokens?: number;
}

export interface PluginItem extends StreamItemBase {
  kind: "plugin";
  pluginId: string;
  /** The plugin's own id of the item. */
  pluginItemId: string;
  itemKind: string;
  /** The version of the format of `data`. */
  version: number;
  /** Read by the plugin alone. */
  data?: unknown;
}

/** One thing in an agent's conversation. Items and lists never change: whatever changes one makes a new one. */
export type StreamItem =
  | UserMessageItem
  | AssistantMessageItem
  | ThoughtItem
  | ToolCallItem
  | TodoListItem
  | NotificationItem
  | CompactionItem
  | PluginItem;

export interface StreamLanes {
  /** What is settled. */
  tail: StreamItem[];
  /** What still streams, and the prompts sent meanwhile. */
  head: StreamItem[];
}

export function isAgentToolCallItem(item: StreamItem): item is ToolCallItem {
  return item.kind === "tool_call" && item.payload.source === "agent";
}
