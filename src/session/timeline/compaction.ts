/*
 * Turns a loading compaction marker into a completed one, in the place where it stands among the
 * items.
 */
import { type CompactionItem, replaceItem, type StreamItem } from "./stream-item.ts";

/** Completes the first marker that still loads. Null: none does. */
export function completeCompaction(
  items: StreamItem[],
  { timelineCursor, trigger, preTokens }: Pick<CompactionItem, "timelineCursor" | "trigger" | "preTokens">,
): StreamItem[] | null {
  const marker = items.find((item): item is CompactionItem => item.kind === "compaction" && item.status === "loading");
  if (!marker) return null;
  // Where the end brings no cursor or trigger, the marker keeps its own; a `preTokens` of 0 still
  // replaces.
  return replaceItem(items, marker, {
    ...marker,
    status: "completed",
    ...(timelineCursor && { timelineCursor }),
    ...(trigger && { trigger }),
    ...(preTokens !== undefined && { preTokens }),
  });
}
