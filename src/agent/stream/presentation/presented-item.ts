import type { AssistantMessageItem, StreamItem, ThoughtItem, ToolCallItem } from "@/session/timeline/stream-item";
import type { OverviewToolCallGroup } from "../../tool-calls/tool-call-groups";

/** A part of an agent's message that is drawn as a row of its own: a paragraph, a list, a piece of code. */
export interface AssistantMessageBlock extends AssistantMessageItem {
  /** The id of the message. */
  blockGroupId: string;
  /** Rises from block to block. Blocks that an older page brings before known ones count down from 0. */
  blockIndex: number;
  /** Where its links lead, as far as other blocks say so. */
  linkDefinitions: string;
}

/**
 * Where the words of a growing row come from: the row reads them there itself, and the components above it are not
 * drawn.
 */
export interface TextSource {
  /** The item in the agent's head, and how much of its text the row holds already. */
  id: string;
  length: number;
}

export type GrowingItem = (AssistantMessageBlock | ThoughtItem) & { source: TextSource };

/** A run of tool calls that shows as one row. */
export interface ToolCallGroupItem extends ToolCallItem {
  group: OverviewToolCallGroup;
}

/** One row of a conversation. */
export type PresentedItem = StreamItem | AssistantMessageBlock | GrowingItem | ToolCallGroupItem;

/** The id of the message that a row belongs to; what is no part of a message has its own. */
export function getStreamItemMessageId(item: StreamItem): string {
  return "blockGroupId" in item && typeof item.blockGroupId === "string" ? item.blockGroupId : item.id;
}

/** Tells an item by where it ends in the timeline: that stays when an older page makes it longer at its top. */
export function getStreamItemEnd({ kind, timelineCursor }: StreamItem): string | undefined {
  return timelineCursor && `${kind}:${timelineCursor.epoch}:${timelineCursor.seq}`;
}
