import type { CompactionItem, StreamItem } from "@/session/timeline/stream-item";

const known = new WeakMap<StreamItem[], { whileActive: StreamItem[]; atRest: StreamItem[] }>();

/** A stop cuts a compaction off, and nothing tells of its end. Only one of the turn that is under way can still go on. */
export function withoutCutCompactions(items: StreamItem[], isTurnActive: boolean): StreamItem[] {
  let left = known.get(items);
  if (!left) known.set(items, (left = select(items)));
  return isTurnActive ? left.whileActive : left.atRest;
}

function select(items: StreamItem[]) {
  if (!items.some(isBegun)) return { whileActive: items, atRest: items };
  return {
    whileActive: items.filter((item, index) => !isBegun(item) || !isTurnOver(item, items.slice(index + 1))),
    atRest: items.filter((item) => !isBegun(item)),
  };
}

function isBegun(item: StreamItem): item is CompactionItem {
  return item.kind === "compaction" && item.status === "loading";
}

/** Older hosts name no turns: there the next prompt begins one. */
function isTurnOver({ turnId }: CompactionItem, after: readonly StreamItem[]): boolean {
  return after.some((item) => (turnId ? item.turnId && item.turnId !== turnId : item.kind === "user_message"));
}
