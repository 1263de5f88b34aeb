import { z } from "zod";
import { createStore, type StoreApi } from "zustand/vanilla";
import { keepStore, type KeptStore } from "@/base/keep-store";
import type { KeyValueStore } from "@/base/key-value-store";
import { keyValueStore } from "@/device/key-value-store";

interface Turn {
  serverId: string;
  agentId: string;
  turnId: string | undefined;
}

interface StoppedTurns {
  /** When each was stopped, in ms since the epoch. */
  stoppedAt: Readonly<Record<string, number>>;
}

/** Older ones are forgotten: so far back, it no longer matters whether an answer was broken off. */
const MOST_KEPT = 200;

export type StoppedTurnsStore = StoreApi<StoppedTurns> & { kept: KeptStore };

/**
 * The turns that this device has seen being stopped. A host's timeline tells of that only where a tool call was cut off,
 * so that nothing else knows of the others.
 */
export function createStoppedTurnsStore(storage: KeyValueStore): StoppedTurnsStore {
  const store = createStore<StoppedTurns>()(() => ({ stoppedAt: {} }));
  const kept = keepStore(store, {
    storage,
    key: "@ruvak:stopped-turns",
    version: 1,
    select: ({ stoppedAt }): StoppedTurns => ({ stoppedAt }),
    parse: (stored) => z.object({ stoppedAt: z.record(z.string(), z.number()) }).safeParse(stored).data ?? {},
  });
  return Object.assign(store, { kept });
}

let store: StoppedTurnsStore | undefined;

/** The instance that the app uses. It reads what is kept when it is first asked for. */
export function getStoppedTurnsStore(): StoppedTurnsStore {
  return (store ??= createStoppedTurnsStore(keyValueStore));
}

const keyOf = (turn: Turn) => JSON.stringify([turn.serverId, turn.agentId, turn.turnId]);

export function markTurnStopped(turn: Turn, turns = getStoppedTurnsStore()): void {
  if (!turn.turnId) return;
  turns.setState(({ stoppedAt }) => {
    const all = Object.entries({ [keyOf(turn)]: Date.now(), ...stoppedAt });
    return { stoppedAt: Object.fromEntries(all.toSorted((one, other) => other[1] - one[1]).slice(0, MOST_KEPT)) };
  });
}

export function isTurnStopped({ stoppedAt }: StoppedTurns, turn: Turn): boolean {
  return keyOf(turn) in stoppedAt;
}
