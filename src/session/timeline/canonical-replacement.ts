import { overlay } from "../../base/overlay.ts";
import type { AgentTimelineCursor } from "../../protocol/timeline-items.ts";
import {
  type AssistantMessageItem,
  isAgentToolCallItem,
  replaceItem,
  type StreamItem,
  type StreamLanes,
  type UserMessageItem,
} from "./stream-item.ts";
import { streamTimelineItemIdentity } from "./stream-item-id.ts";
import { mergeAgentToolCallItem } from "./tool-calls.ts";
import { isUnreconciledLocalUserMessage } from "./user-message.ts";
import { produceUserMessage } from "./user-message-matching.ts";

/** How far into the daemon's timeline a canonical list reaches. Null: it holds nothing of the epoch. */
export interface CanonicalCoverage {
  epoch: string;
  endSeq: number | null;
}

interface Replacement {
  /** What the daemon, or the device's own copy, says that the timeline is. */
  canonical: StreamItem[];
  previousTail: StreamItem[];
  previousHead: StreamItem[];
  /** The prompts that are still being sent. */
  sendingClientMessageIds: readonly string[];
  /** The canonical list is an earlier state of what is held, not another timeline. */
  preserveContinuity: boolean;
  canonicalCoverage: CanonicalCoverage;
}

/** Replaces the lanes by a canonical list. What only this device knows yet survives. */
export function replaceWithCanonicalStream({
  canonical,
  previousTail,
  previousHead,
  sendingClientMessageIds,
  preserveContinuity,
  canonicalCoverage,
}: Replacement): StreamLanes & { acknowledgedClientMessageIds: string[] } {
  const isLocalPrompt = (item: StreamItem): item is UserMessageItem => item.kind === "user_message" && Boolean(item.clientMessageId);
  const isBeingSent = (item: StreamItem) => item.kind === "user_message" && ...;
  const acknowledged = new Set<string>();
  let local: StreamItem[] = previousTail.filter(isLocalPrompt);
  let head = previousHead;
}
