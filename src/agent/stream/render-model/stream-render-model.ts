import type { StreamItem } from "@/session/timeline/stream-item";
import type { PresentedItem } from "../presentation/presented-item";
import {
  findMountedWindowStart,
  DEFAULT_MOUNTED_RECENT_STREAM_ITEMS,
  DEFAULT_WEB_PARTIAL_VIRTUALIZATION_THRESHOLD,
} from "../strategy/mounted-window";
import type { StreamStrategy } from "../strategy/stream-strategy";
import type { StreamSegments } from "../strategy/stream-viewport-props";
import { deriveStreamTurnTiming, type StreamTurnTiming } from "./turn-timing";

interface Options {
  strategy: StreamStrategy;
  /** Whether rows of a long history are drawn only where they are looked at. */
  isPartial: boolean;
  /** What is held and not shown, from the oldest on. */
  above: readonly StreamItem[];
  /** The rows to show, from the oldest on. */
  tail: PresentedItem[];
  head: PresentedItem[];
  isTurnActive: boolean;
  activeTurnStartedAt: Date | null;
}

/** What is drawn of a conversation, in the strategy's order. */
export interface AgentStreamRenderModel {
  history: PresentedItem[];
  segments: StreamSegments;
  turnTiming: StreamTurnTiming;
}

type History = Pick<StreamSegments, "historyVirtualized" | "historyMounted"> & { history: PresentedItem[] };

/** The same rows give the same lists, for each way of drawing them. */
const histories = { whole: new WeakMap<PresentedItem[], History>(), partial: new WeakMap<PresentedItem[], History>() };
const noRows: PresentedItem[] = [];

export function buildAgentStreamRenderModel(options: Options): AgentStreamRenderModel {
  const { strategy, tail, head, isPartial } = options;
  const known = isPartial ? histories.partial : histories.whole;
  let settled = known.get(tail);
  if (!settled) known.set(tail, (settled = split(strategy.orderTail(tail), isPartial)));
  const { history, historyVirtualized, historyMounted } = settled;
  return {
    history,
    segments: { historyVirtualized, historyMounted, liveHead: strategy.orderHead(head) },
    turnTiming: deriveStreamTurnTiming(options),
  };
}

function split(history: PresentedItem[], isPartial: boolean): History {
  if (!isPartial || history.length <= DEFAULT_WEB_PARTIAL_VIRTUALIZATION_THRESHOLD)
    return { history, historyVirtualized: noRows, historyMounted: history };
  const start = findMountedWindowStart(history, DEFAULT_MOUNTED_RECENT_STREAM_ITEMS);
  return { history, historyVirtualized: history.slice(0, start), historyMounted: history.slice(start) };
}
