import type { StreamItem } from "@/session/timeline/stream-item";

/** Above is what was said earlier, below what was said later, whatever the order of a list. */
export type NeighborRelation = "above" | "below";

/**
 * In which order the items of a conversation are held. A page scrolls from the oldest to the newest; a phone's list is
 * upside down and begins with the newest. Code that needs a neighbour or an end asks here instead of looking at the
 * platform.
 */
export interface StreamStrategy {
  /** The very same list where nothing has to be turned round. */
  orderTail(items: StreamItem[]): StreamItem[];
  orderHead(items: StreamItem[]): StreamItem[];
  /** The result may lie outside the list. */
  getNeighborIndex(index: number, relation: NeighborRelation): number;
  getNeighborItem(items: readonly StreamItem[], index: number, relation: NeighborRelation): StreamItem | undefined;
  /** The newest item of a list; of the history, it is the one next to what is live. */
  getLatestItemIndex(items: readonly StreamItem[]): number | null;
  /** The oldest item of a list; of what is live, it is the one next to the history. */
  getOldestItemIndex(items: readonly StreamItem[]): number | null;
}

const getFirstIndex = (items: readonly StreamItem[]) => (items.length > 0 ? 0 : null);
const getLastIndex = (items: readonly StreamItem[]) => (items.length > 0 ? items.length - 1 : null);

export function createStreamStrategy({ isNewestFirst }: { isNewestFirst: boolean }): StreamStrategy {
  const stepUp = isNewestFirst ? 1 : -1;
  const order = (items: StreamItem[]) => (isNewestFirst ? items.toReversed() : items);
  return {
    orderTail: order,
    orderHead: order,
    getNeighborIndex: (index, relation) => index + (relation === "above" ? stepUp : -stepUp),
    getNeighborItem: (items, index, relation) => items[index + (relation === "above" ? stepUp : -stepUp)],
    getLatestItemIndex: isNewestFirst ? getFirstIndex : getLastIndex,
    getOldestItemIndex: isNewestFirst ? getLastIndex : getFirstIndex,
  };
}

/** A page's conversation runs from the oldest to the newest. */
export const webStreamStrategy = createStreamStrategy({ isNewestFirst: false });
/** A phone's begins with the newest, at the bottom. */
export const nativeStreamStrategy = createStreamStrategy({ isNewestFirst: true });
