import type { StreamItem } from "@/session/timeline/stream-item";
import { getStreamItemEnd } from "../presentation/presented-item";
import { findMountedWindowStart, DEFAULT_MOUNTED_RECENT_STREAM_ITEMS } from "../strategy/mounted-window";

/**
 * The first row that is shown. An older page can give it another id, when its text or its run of tool calls began in
 * that page; where it ends in the timeline stays.
 */
interface Boundary {
  id: string;
  end: string | undefined;
}

/** Undefined: nothing has been there to show yet. Null: all that is held is shown, whatever else comes. */
export type HistoryWindow = Boundary | null | undefined;

function toBoundary(items: readonly StreamItem[], start: number): Boundary | null {
  const item = items[start];
  return item ? { id: item.id, end: getStreamItemEnd(item) } : null;
}

/** Where the window begins among these rows, and the window to remember: the very same while it still fits them. */
export function placeHistoryWindow(
  window: HistoryWindow,
  items: readonly StreamItem[],
): { start: number; window: HistoryWindow } {
  if (window === null || items.length === 0) return { start: 0, window };
  // Mostly it is near the end.
  let start = window ? items.findLastIndex(({ id }) => id === window.id) : -1;
  if (window && start >= 0) return { start, window };
  if (window?.end) start = items.findIndex((item) => getStreamItemEnd(item) === window.end);
  if (start >= 0) return { start, window: toBoundary(items, start) };
  start = findMountedWindowStart(items, DEFAULT_MOUNTED_RECENT_STREAM_ITEMS);
  return { start, window: start === 0 ? null : toBoundary(items, start) };
}

/**
 * A window that reaches further back: to the prompt at or before the given row, or by another lot of rows. Undefined
 * when there is nothing more to show, or the row is not held or shown already.
 */
export function widenHistoryWindow(
  items: readonly StreamItem[],
  start: number,
  itemId?: string,
): HistoryWindow | undefined {
  if (start === 0) return undefined;
  if (itemId === undefined)
    return toBoundary(items, findMountedWindowStart(items.slice(0, start), DEFAULT_MOUNTED_RECENT_STREAM_ITEMS));
  const index = items.findIndex(({ id }) => id === itemId);
  if (index < 0 || index >= start) return undefined;
  return toBoundary(items, findMountedWindowStart(items.slice(0, index + 1), 1));
}
