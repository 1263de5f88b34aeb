import type { StreamItem } from "@/session/timeline/stream-item";

/** At least so many of the newest items are always drawn. */
export const DEFAULT_MOUNTED_RECENT_STREAM_ITEMS = 20;
/** No more than this many of them are always drawn: one answer can have thousands of blocks. */
export const MOST_MOUNTED_STREAM_ITEMS = 200;
/** On a wide page, a history longer than this is drawn only where it is looked at. */
export const DEFAULT_WEB_PARTIAL_VIRTUALIZATION_THRESHOLD = 100;

/**
 * Where the newest part of a conversation begins that is always drawn: at a prompt, or at the very beginning. The items
 * stand from the oldest to the newest.
 */
export function findMountedWindowStart(items: readonly StreamItem[], minMountedCount: number): number {
  let start = Math.max(0, items.length - minMountedCount);
  while (start > 0 && items[start]!.kind !== "user_message") start -= 1;
  return start;
}
