import type { DaemonClientLogger } from "../client-log.ts";
import type { DaemonConnectionState } from "../connection/connection-state.ts";
import type { PayloadOf } from "../message-types.ts";

interface Tally {
  count: number;
  bytes: number;
  handlingMs: number;
}

interface MetricsSource {
  connectionPath: string;
  serverId: string | null;
  getConnectionStatus(): DaemonConnectionState["status"];
}

/** Adds up what arrives and what it costs, and logs the sums. */
export class DaemonClientRuntimeMetrics {
  readonly #logger: DaemonClientLogger;
  readonly #source: MetricsSource;
  readonly #windowMs: number;
  #since = Date.now();
  #messages: Record<string, Tally> = {};
  #binaryFrames: Record<string, Tally> = {};
  #streamEvents: Record<string, number> = {};

  /** The sums start again after `windowMs`; without it, after every flush. */
  constructor(logger: DaemonClientLogger, source: MetricsSource, { windowMs = 0 }: { windowMs?: number } = {}) {
    this.#logger = logger;
    this.#source = source;
    this.#windowMs = windowMs;
  }

  recordMessage(type: string, bytes: number, handlingMs: number): void {
    add(this.#messages, type, bytes, handlingMs);
  }

  recordAgentStream({ event }: PayloadOf<"agent_stream">): void {
    const kind = event.type === "timeline" ? event.item.type : event.type;
    this.#streamEvents[kind] = (this.#streamEvents[kind] ?? 0) + 1;
  }

  recordBinaryFrame(kind: "output" | "snapshot" | "other", bytes: number, handlingMs: number): void {
    add(this.#binaryFrames, kind, bytes, handlingMs);
  }

  flush({ final = false } = {}): void {
    const { connectionPath, serverId, getConnectionStatus } = this.#source;
    const elapsedMs = Date.now() - this.#since;
    const sums = { messages: this.#messages, binaryFrames: this.#binaryFrames, streamEvents: this.#streamEvents };
    const fields = { serverId, connectionPath, status: getConnectionStatus(), elapsedMs, final, ...sums };
    this.#logger.info(fields, "DaemonClientMetrics");
    if (elapsedMs < this.#windowMs) return;
    this.#since = Date.now();
    this.#messages = {};
    this.#binaryFrames = {};
    this.#streamEvents = {};
  }
}

function add(tallies: Record<string, Tally>, key: string, bytes: number, handlingMs: number): void {
  const tally = (tallies[key] ??= { count: 0, bytes: 0, handlingMs: 0 });
  tally.count += 1;
  tally.bytes += bytes;
  tally.handlingMs += handlingMs;
}
