/*
 * Keeps running sums of messages, binary frames and stream events, and writes them to the log at a
 * fixed interval. The record methods only add to the current sums; `flush` logs them and starts
 * new ones once the window is over. The timer starts with the object and runs until `stop`, which
 * has to be called to end it.
 */
import type { DaemonClientLogger } from "../client-log.ts";
import type { DaemonConnectionState } from "../connection/connection-state.ts";
import type { ConnectionIdentity } from "../connection/transition-log.ts";
import type { PayloadOf } from "../message-types.ts";

interface Tally {
  count: number;
  bytes: number;
  handlingMs: number;
}

interface RuntimeMetricsOptions {
  logger: DaemonClientLogger;
  identity: ConnectionIdentity;
  getConnectionStatus: () => DaemonConnectionState["status"];
  intervalMs: number;
  /** The sums start again after this long, or with every line when it is shorter than the interval. */
  windowMs: number;
}

/** Adds up what arrives and what it costs, and logs the sums at every interval. */
export class DaemonClientRuntimeMetrics {
  readonly #options: RuntimeMetricsOptions;
  readonly #timer: ReturnType<typeof setInterval>;
  /**
   * Start of the current window, moved only when the sums are reset.
   */
  #since = Date.now();
  #messages: Record<string, Tally> = {};
  #binaryFrames: Record<string, Tally> = {};
  #streamEvents: Record<string, number> = {};

  constructor(options: RuntimeMetricsOptions) {
    this.#options = options;
    this.#timer = setInterval(() => this.flush(), options.intervalMs);
  }

  /** Logs the last sums. */
  stop(): void {
    clearInterval(this.#timer);
    // Logged whatever the window, so what came after the last interval is not lost.
    this.flush({ final: true });
  }

  recordMessage(type: string, bytes: number, handlingMs: number): void {
    add(this.#messages, type, bytes, handlingMs);
  }

  recordAgentStream({ event }: PayloadOf<"agent_stream">): void {
    // Timeline events are counted by the type of their item, beside the other event types in one
    // table.
    const kind = event.type === "timeline" ? event.item.type : event.type;
    this.#streamEvents[kind] = (this.#streamEvents[kind] ?? 0) + 1;
  }

  recordBinaryFrame(kind: "output" | "snapshot" | "other", bytes: number, handlingMs: number): void {
    add(this.#binaryFrames, kind, bytes, handlingMs);
  }

  flush({ final = false } = {}): void {
    const { logger, identity, getConnectionStatus, windowMs } = this.#options;
    const elapsedMs = Date.now() - this.#since;
    const sums = { messages: this.#messages, binaryFrames: this.#binaryFrames, streamEvents: this.#streamEvents };
    const { serverId, connectionPath } = identity;
    const fields = { serverId, connectionPath, status: getConnectionStatus(), elapsedMs, final, ...sums };
    logger.info(fields, "DaemonClientMetrics");
    // Until the window is over the sums keep growing. With an interval of 10 s and a window of 30
    // s, lines cover about 10, 20 and 30 s, then start again.
    if (elapsedMs < windowMs) return;
    this.#since = Date.now();
    // New objects, not emptied ones, because the logger was handed the old ones and may still hold
    // them.
    this.#messages = {};
    this.#binaryFrames = {};
    this.#streamEvents = {};
  }
}

function add(tallies: Record<string, Tally>, key: string, bytes: number, handlingMs: number): void {
  // The first record of a key creates its tally, so kinds that did not occur are absent from the
  // log, not 0.
  const tally = (tallies[key] ??= { count: 0, bytes: 0, handlingMs: 0 });
  tally.count += 1;
  tally.bytes += bytes;
  tally.handlingMs += handlingMs;
}
