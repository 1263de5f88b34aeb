import { isAgentToolCallItem, type StreamItem } from "@/session/timeline/stream-item";
import { continuesTurn } from "../turn-boundaries";

export interface CompletedTurnTiming {
  completedAt: Date;
  /** Null for a turn that no prompt opened, or whose prompt is not shown. */
  durationMs: number | null;
  /** It was stopped during a tool call. */
  wasCutOff: boolean;
}

export interface StreamTurnTiming {
  /** By the ids of the agent's texts. Those of a turn that still runs have none. */
  byAssistantId: ReadonlyMap<string, CompletedTurnTiming>;
  runningStartedAt: Date | null;
}

type Timings = ReadonlyMap<string, CompletedTurnTiming>;

interface Turn {
  startedAt: Date | null;
  /** A prompt in the middle of an answer stands below what was written after it, so the last row need not be the latest. */
  latestAt: Date;
  assistantIds: string[];
  last: StreamItem;
}

interface Turns {
  timings: Timings;
  open: Turn | undefined;
}

const settledTurns = new WeakMap<readonly StreamItem[], Turns>();

interface Options {
  /** From the oldest on. */
  tail: readonly StreamItem[];
  head: readonly StreamItem[];
  isTurnActive: boolean;
  activeTurnStartedAt: Date | null;
}

/** How long each turn took, and when it ended. The settled rows are walked through once, however much streams. */
export function deriveStreamTurnTiming({ tail, head, isTurnActive, activeTurnStartedAt }: Options): StreamTurnTiming {
  let settled = settledTurns.get(tail);
  if (!settled) settledTurns.set(tail, (settled = readTurns({ timings: new Map(), open: undefined }, tail)));
  const { timings, open } = readTurns(settled, head);
  return {
    byAssistantId: isTurnActive || !open ? timings : addTimings(timings, [open]),
    runningStartedAt: isTurnActive ? activeTurnStartedAt : null,
  };
}

function readTurns({ timings, open }: Turns, items: readonly StreamItem[]): Turns {
  const completed: Turn[] = [];
  let turn = open && { ...open, assistantIds: [...open.assistantIds] };
  for (const item of items) {
    const { timestamp } = item;
    if (!turn || !continuesTurn(turn.last, item)) {
      if (turn) completed.push(turn);
      const startedAt = item.kind === "user_message" ? timestamp : null;
      turn = { startedAt, latestAt: timestamp, assistantIds: [], last: item };
    }
    // What the host notes between turns is no work: it may have been off for a night before it says so. Nor is what a
    // plugin shows when it is asked to.
    const isNote = item.kind === "notification" || item.kind === "plugin";
    if (isNote && !item.turnId && turn.last.turnId) continue;
    if (timestamp > turn.latestAt) turn.latestAt = timestamp;
    if (item.kind === "assistant_message") turn.assistantIds.push(item.id);
    turn.last = item;
  }
  return { timings: addTimings(timings, completed), open: turn };
}

function addTimings(timings: Timings, turns: readonly Turn[]): Timings {
  const added = turns.flatMap(({ startedAt, latestAt, assistantIds, last }) => {
    const timing = {
      completedAt: latestAt,
      durationMs: startedAt && latestAt.getTime() - startedAt.getTime(),
      wasCutOff: isAgentToolCallItem(last) && last.payload.data.status === "canceled",
    };
    return assistantIds.map((id) => [id, timing] as const);
  });
  return added.length > 0 ? new Map([...timings, ...added]) : timings;
}
