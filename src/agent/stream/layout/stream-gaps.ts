import type { StreamItem } from "@/session/timeline/stream-item";
import { SPACING } from "@/ui/theme/scales";
import { getStreamItemMessageId } from "../presentation/presented-item";

export type AssistantSpacing = "default" | "compactTop" | "compactBottom" | "compactBoth";

/** Two messages of the person's own in a row. No other gap below one is as wide. */
export const GAP_BETWEEN_PROMPTS = SPACING[1];

type Neighbour = StreamItem | undefined;

/** What an agent does, rather than says: a line among others. */
function isToolLike({ kind }: StreamItem): boolean {
  return kind === "tool_call" || kind === "thought" || kind === "todo_list";
}

/** Whether both are parts of one message. */
function isSameAssistantBlockGroup(item: StreamItem, other: Neighbour): boolean {
  const areTexts = item.kind === "assistant_message" && other?.kind === "assistant_message";
  return areTexts && getStreamItemMessageId(item) === getStreamItemMessageId(other);
}

/** The space between an item and the one below it, in pixels. */
export function getGapBetweenStreamItems(item: StreamItem, below: Neighbour): number {
  if (!below) return 0;
  if (item.kind === "user_message") {
    if (below.kind === "user_message") return GAP_BETWEEN_PROMPTS;
    return below.kind === "assistant_message" ? 0 : SPACING[4];
  }
  if (isToolLike(item) && isToolLike(below)) return 0;
  if (item.kind === "assistant_message" ? isToolLike(below) : isToolLike(item) && below.kind === "assistant_message")
    return SPACING[1];
  return isSameAssistantBlockGroup(item, below) ? SPACING[3] : SPACING[4];
}

/** Which of its own paddings an agent's text leaves out, since it goes on from, or into, what stands beside it. */
export function getAssistantBlockSpacing(
  item: StreamItem,
  { above, below, hasFooterBelow }: { above: Neighbour; below: Neighbour; hasFooterBelow: boolean },
): AssistantSpacing {
  const isTopOpen = isSameAssistantBlockGroup(item, above);
  const isBottomOpen = item.kind === "assistant_message" && (hasFooterBelow || isSameAssistantBlockGroup(item, below));
  if (isTopOpen) return isBottomOpen ? "compactBoth" : "compactTop";
  return isBottomOpen ? "compactBottom" : "default";
}
