import type { HostConnection } from "../hosts/host-connection";

declare const performance: { now(): number }; // Phones have it, their types do not.

export const PROBE_PERIOD_MS = 2000;
/** A timer may come a little early, and would then have to wait for its next turn. */
const TOLERANCE_MS = 100;

const ACTIVE_MS = 10_000;
const OTHERS_MS = 120_000;
/** While the host is not online: the longer a connection has been known, the less often it is tried. */
const SEARCH_STEPS = [
  { youngerThanMs: 10_000, everyMs: 2000 },
  { youngerThanMs: 30_000, everyMs: 5000 },
  { youngerThanMs: 60_000, everyMs: 10_000 },
  { youngerThanMs: Infinity, everyMs: 30_000 },
];

export interface ConnectionUse {
  isOnline: boolean;
  /** Whether this connection is the one in use. */
  isActive: boolean;
}

export function probeIntervalForConnection(ageMs: number, { isOnline, isActive }: ConnectionUse): number {
  if (isOnline) return isActive ? ACTIVE_MS : OTHERS_MS;
  return SEARCH_STEPS.find(({ youngerThanMs }) => ageMs < youngerThanMs)!.everyMs;
}

/** When each connection of a host has to be looked at again. */
export class ProbeSchedule {
  readonly #firstSeenAt = new Map<string, number>();
  readonly #lastProbedAt = new Map<string, number>();

  /** Connections that are new start to age; those that are gone are forgotten. */
  track(connections: readonly HostConnection[]): void {
    const now = performance.now();
    const ids = new Set(connections.map(({ id }) => id));
    for (const known of [this.#firstSeenAt, this.#lastProbedAt]) {
      for (const id of known.keys()) if (!ids.has(id)) known.delete(id);
    }
    for (const id of ids) if (!this.#firstSeenAt.has(id)) this.#firstSeenAt.set(id, now);
  }

  isDue(id: string, use: ConnectionUse): boolean {
    const now = performance.now();
    const probedAt = this.#lastProbedAt.get(id) ?? -Infinity;
    const ageMs = now - (this.#firstSeenAt.get(id) ?? now);
    return now - probedAt >= probeIntervalForConnection(ageMs, use) - TOLERANCE_MS;
  }

  markProbed(id: string): void {
    this.#lastProbedAt.set(id, performance.now());
  }

  makeAllDue(): void {
    this.#lastProbedAt.clear();
  }
}
