import type { AssistantMessageItem, StreamItem } from "@/session/timeline/stream-item";
import type { TimelineSpan } from "@/session/timeline/timeline-range";
import type { TextPhase } from "@/rich-text/reveal/text-reveal";
import type { PresentedItem } from "../presentation/presented-item";
import type { CompletedTurnTiming, StreamTurnTiming } from "../render-model/turn-timing";
import type { StreamStrategy } from "../strategy/stream-strategy";
import { continuesResponse } from "../turn-boundaries";
import { getAssistantBlockSpacing, getGapBetweenStreamItems, type AssistantSpacing } from "./stream-gaps";

/** The text of an agent that a turn footer belongs to. */
export interface TurnFooterHost {
  item: AssistantMessageItem;
  timing: CompletedTurnTiming | undefined;
}

/** One row, with all that its neighbours decide. */
export interface StreamLayoutItem {
  item: PresentedItem;
  gapBelow: number;
  assistantSpacing: AssistantSpacing;
  /** Ends an answer that another one follows. */
  completedFooter: TurnFooterHost | null;
  /** After this number of the timeline, messages are missing that the host has and the device does not hold. */
  missingAfter: number | null;
  phase: TextPhase;
}

interface Rows {
  strategy: StreamStrategy;
  /** Both in the strategy's order. */
  history: readonly PresentedItem[];
  liveHead: readonly PresentedItem[];
  isTurnActive: boolean;
  timingByAssistantId: StreamTurnTiming["byAssistantId"];
  /** The parts of the timeline that are held apart from the newest one. */
  earlierParts?: readonly TimelineSpan[] | undefined;
}

export interface StreamLayout {
  /** The row of an item that is shown. */
  of: (item: StreamItem) => StreamLayoutItem | undefined;
  /** Of the latest answer, and drawn below all rows. Null while a turn runs. */
  auxiliaryTurnFooter: TurnFooterHost | null;
}

/**
 * Lays out the rows of one view. A row that would look the same stays the same object, so that it is not drawn again, and
 * so does the whole layout while all its rows do.
 */
export function createStreamLayout(): (rows: Rows) => StreamLayout {
  const known = new WeakMap<StreamItem, StreamLayoutItem>();
  let layout: StreamLayout = { of: (item) => known.get(item), auxiliaryTurnFooter: null };
  return (rows) => {
    const auxiliaryTurnFooter = findAuxiliaryFooter(rows);
    let isChanged = !isSameFooter(layout.auxiliaryTurnFooter, auxiliaryTurnFooter);
    for (const next of layOut(rows, auxiliaryTurnFooter)) {
      const before = known.get(next.item);
      if (before && isSameRow(before, next)) continue;
      known.set(next.item, next);
      isChanged = true;
    }
    if (isChanged) layout = { ...layout, auxiliaryTurnFooter };
    return layout;
  };
}

function* layOut(rows: Rows, auxiliary: TurnFooterHost | null): Generator<StreamLayoutItem> {
  const { strategy, history, liveHead, isTurnActive } = rows;
  const newestSettled = strategy.getLatestItemIndex(history);
  const oldestLive = strategy.getOldestItemIndex(liveHead);
  const isFooterLast = isTurnActive || auxiliary !== null;
  for (const list of [history, liveHead]) {
    const isLive = list === liveHead;
    for (const [index, item] of list.entries()) {
      let above = strategy.getNeighborItem(list, index, "above");
      let below = strategy.getNeighborItem(list, index, "below");
      if (isLive && index === oldestLive && newestSettled !== null) above = history[newestSettled];
      if (!isLive && index === newestSettled && oldestLive !== null) below = liveHead[oldestLive];
      const endsResponse = item.kind !== "user_message" && below && !continuesResponse(item, below);
      const completedFooter = endsResponse ? findFooter(rows, list, index) : null;
      const hasFooterBelow = completedFooter !== null || (isFooterLast && !below);
      yield {
        item,
        gapBelow: completedFooter ? 0 : getGapBetweenStreamItems(item, below),
        assistantSpacing: getAssistantBlockSpacing(item, { above, below, hasFooterBelow }),
        completedFooter,
        missingAfter: findMissing(rows, item, below),
        phase: isLive && isTurnActive ? "streaming" : "complete",
      };
    }
  }
}

/** The latest answer's, which is looked for where the newest row stands. */
function findAuxiliaryFooter(rows: Rows): TurnFooterHost | null {
  const { strategy, history, liveHead, isTurnActive } = rows;
  if (isTurnActive) return null;
  const newest = liveHead.length > 0 ? liveHead : history;
  const index = strategy.getLatestItemIndex(newest);
  return index === null ? null : findFooter({ ...rows, history: newest }, newest, index);
}

/** The latest text of the answer that ends at this row; an answer that is still live may have it in the history. */
function findFooter(rows: Rows, list: readonly PresentedItem[], start: number): TurnFooterHost | null {
  const { strategy, history, timingByAssistantId } = rows;
  let later: StreamItem | undefined;
  for (let items = list, index = start; ; index = strategy.getNeighborIndex(index, "above")) {
    if (!items[index] && items !== history) {
      items = history;
      index = strategy.getLatestItemIndex(history) ?? -1;
    }
    const item = items[index];
    if (!item || (later && (!continuesResponse(item, later) || findMissing(rows, item, later) !== null))) return null;
    if (item.kind === "assistant_message") return { item, timing: timingByAssistantId.get(item.id) };
    later = item;
  }
}

function findMissing(
  { earlierParts = [] }: Rows,
  { timelineCursor: cursor }: StreamItem,
  below: StreamItem | undefined,
): number | null {
  const next = below?.timelineCursor;
  if (!cursor || !next) return null;
  return earlierParts.find(({ endSeq }) => cursor.seq <= endSeq && endSeq < next.seq)?.endSeq ?? null;
}

function isSameRow(one: StreamLayoutItem, other: StreamLayoutItem): boolean {
  return (
    one.gapBelow === other.gapBelow &&
    one.assistantSpacing === other.assistantSpacing &&
    one.phase === other.phase &&
    one.missingAfter === other.missingAfter &&
    isSameFooter(one.completedFooter, other.completedFooter)
  );
}

function isSameFooter(one: TurnFooterHost | null, other: TurnFooterHost | null): boolean {
  return (
    one?.item === other?.item &&
    one?.timing?.durationMs === other?.timing?.durationMs &&
    one?.timing?.wasCutOff === other?.timing?.wasCutOff &&
    one?.timing?.completedAt.getTime() === other?.timing?.completedAt.getTime()
  );
}
