import { isAgentToolCallItem, type StreamItem } from "@/session/timeline/stream-item";
import { continuesTurn } from "../turn-boundaries";

export interface CompletedTurnTiming {
  completedAt: Date;
  /** Null for a turn that no prompt opened, or whose prompt is not held. */
  durationMs: number | null;
  /** The turn was stopped during a tool call. */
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

const settledTurns = new WeakMap<readonly StreamItem[], Turns & { startedAt: Date | null | undefined }>();

interface Options {
  /** What is held and not shown, from the oldest on. */
  above?: readonly StreamItem[];
  /** The settled rows, from the oldest on. */
  tail: readonly StreamItem[];
  head: readonly StreamItem[];
  isTurnActive: boolean;
  activeTurnStartedAt: Date | null;
}

/** How long each turn took, and when it ended. The settled rows are walked through once, however much streams. */
export function deriveStreamTurnTiming(options: Options): StreamTurnTiming {
  const { above = [], tail, head, isTurnActive, activeTurnStartedAt } = options;
  const begun = findBegunTurn(above, tail[0] ?? head[0]);
  let settled = settledTurns.get(tail);
  if (!settled || settled.startedAt !== begun?.startedAt) {
    settled = { ...readTurns({ timings: new Map(), open: begun }, tail), startedAt: begun?.startedAt };
    settledTurns.set(tail, settled);
  }
  const { timings, open } = readTurns(settled, head);
  return {
    byAssistantId: isTurnActive || !open ? timings : addTimings(timings, [open]),
    runningStartedAt: isTurnActive ? activeTurnStartedAt : null,
  };
}

/** The turn that the first row goes on with. That row can be a prompt all the same: one that came while the agent was at work. */
function findBegunTurn(above: readonly StreamItem[], first: StreamItem | undefined): Turn | undefined {
  let start = above.length;
  while (start > 0 && continuesTurn(above[start - 1], above[start] ?? first)) start -= 1;
  const [opening, last] = [above[start], above.at(-1)];
  if (!opening || !last) return undefined;
  const startedAt = opening.kind === "user_message" ? opening.timestamp : null;
  return { startedAt, latestAt: last.timestamp, assistantIds: [], last };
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
    // A note that the host adds between turns does not lengthen the turn above it: the host may have been switched
    // off for a night before it writes one. Nor does what a plugin shows when it is asked to.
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
