import { createStore } from "zustand/vanilla";

interface Turn {
  serverId: string;
  agentId: string;
  turnId: string | undefined;
}

/**
 * The turns that were seen being stopped. A host's timeline tells of that only where a tool call was cut off, so that
 * nothing else knows of the others.
 */
export const stoppedTurns = createStore<ReadonlySet<string>>()(() => new Set());

const keyOf = (turn: Turn) => JSON.stringify([turn.serverId, turn.agentId, turn.turnId]);

export function markTurnStopped(turn: Turn): void {
  if (turn.turnId) stoppedTurns.setState((turns) => new Set(turns).add(keyOf(turn)), true);
}

export function isTurnStopped(turns: ReadonlySet<string>, turn: Turn): boolean {
  return turns.has(keyOf(turn));
}
