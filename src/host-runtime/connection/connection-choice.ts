import type { HostConnection } from "../hosts/host-connection";
import type { ConnectionProbeResult } from "./host-runtime-snapshot";

type Probes = ReadonlyMap<string, ConnectionProbeResult>;

/** The nearest of the connections that answer; the first of them when they are equally near. */
export function selectBestConnection(options: {
  candidates: readonly HostConnection[];
  probeByConnectionId: Probes;
}): HostConnection | null {
  let best: HostConnection | null = null;
  let bestLatencyMs = Infinity;
  for (const connection of options.candidates) {
    const { latencyMs } = options.probeByConnectionId.get(connection.id) ?? {};
    if (typeof latencyMs !== "number" || latencyMs >= bestLatencyMs) continue;
    best = connection;
    bestLatencyMs = latencyMs;
  }
  return best;
}

/** A smaller gain is not worth a change. */
const MIN_GAIN_MS = 40;
const CYCLES_TO_SWITCH = 3;

/** Tells a connection that stays clearly faster than the one in use from one that was lucky once. */
export class FasterConnection {
  #id: string | null = null;
  #cycles = 0;

  /** Takes in one more comparison, and says whether that proves it. */
  count(id: string, gainMs: number): boolean {
    if (gainMs < MIN_GAIN_MS) {
      this.reset();
      return false;
    }
    this.#cycles = id === this.#id ? this.#cycles + 1 : 1;
    this.#id = id;
    if (this.#cycles < CYCLES_TO_SWITCH) return false;
    this.reset();
    return true;
  }

  reset(): void {
    this.#id = null;
  }
}
