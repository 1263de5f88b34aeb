import { createDeferred, type Deferred } from "../../base/deferred.ts";
import { asError } from "../errors.ts";
import type { DaemonConnection } from "./daemon-connection.ts";

const BEAT_MS = 10_000;
const BEAT_TIMEOUT_MS = 15_000;
const MISSES_TO_DROP = 2;

class PingTimeoutError extends Error {}

export interface PingOptions {
  timeoutMs?: number;
}

interface Probe extends Deferred<number> {
  /** To be called with the answer: how long that took. */
  measure: () => number;
  timer: ReturnType<typeof setTimeout>;
}

/** Frame pings: how far away the daemon is, and whether it is there at all. */
export class Liveness {
  readonly #connection: DaemonConnection;
  #probe: Probe | null = null;
  #beat: ReturnType<typeof setTimeout> | undefined;
  #misses = 0;
  #lastRttMs: number | null = null;

  constructor(connection: DaemonConnection) {
    this.#connection = connection;
  }

  /** From the last liveness ping that was answered on this connection. */
  get lastRttMs(): number | null {
    return this.#lastRttMs;
  }

  start(): void {
    this.stop();
    this.#lastRttMs = null;
    this.#connection.meter.restart();
    this.#scheduleBeat();
  }

  stop(): void {
    clearTimeout(this.#beat);
    this.#beat = undefined;
  }

  /** Any valid frame shows that the daemon is there. */
  receiveFrame(): void {
    this.#misses = 0;
  }

  receivePong(): void {
    const probe = this.#takeProbe();
    probe?.resolve(probe.measure());
  }

  reject(error: Error): void {
    this.#takeProbe()?.reject(error);
  }

  async measureLatency({ timeoutMs = 5000 }: PingOptions = {}): Promise<number> {
    return this.#ping("Latency measurement", Math.max(1, timeoutMs), false);
  }

  async livenessPing({ timeoutMs = 5000 }: PingOptions = {}): Promise<number> {
    this.#lastRttMs = await this.#ping("Liveness check", Math.max(1, timeoutMs), true);
    return this.#lastRttMs;
  }

  async #ping(label: string, timeoutMs: number, drivesLivenessFailure: boolean): Promise<number> {
    try {
      return await this.#sendPingAwaitRtt(timeoutMs, drivesLivenessFailure);
    } catch (error) {
      throw toTimeoutError(error, label, timeoutMs);
    }
  }

  /** A call while a ping is under way shares it, with its time-out and its weight for the connection. */
  #sendPingAwaitRtt(timeoutMs: number, drivesLivenessFailure: boolean): Promise<number> {
    const { readyTransport, state } = this.#connection;
    if (!readyTransport) throw new Error(`Transport not connected (status: ${state.status})`);
    if (this.#probe) return this.#probe.promise;

    const fail = (error: Error) => {
      this.reject(error);
      if (drivesLivenessFailure) this.#recordLivenessFailure(toTimeoutError(error, "Liveness check", timeoutMs));
    };
    const timer = setTimeout(() => fail(new PingTimeoutError(`Ping timed out (${timeoutMs}ms)`)), timeoutMs);
    const probe: Probe = { ...createDeferred<number>(), measure: this.#connection.meter.ask(), timer };
    this.#probe = probe;
    try {
      this.#connection.sendJsonMessage("ping", "ping", { type: "ping" });
    } catch (error) {
      fail(asError(error));
    }
    return probe.promise;
  }

  #takeProbe(): Probe | null {
    const probe = this.#probe;
    this.#probe = null;
    clearTimeout(probe?.timer);
    return probe;
  }

  #scheduleBeat(): void {
    if (!this.#connection.readyTransport || this.#beat) return;
    this.#beat = setTimeout(() => {
      this.#beat = undefined;
      const next = () => this.#scheduleBeat();
      this.#checkLine().then(next, next);
    }, BEAT_MS);
  }

  /**
   * Waits for a ping that is under way, and then sends its own. The other one may only measure the latency: its failure
   * does not count against the connection, so a dead line would go unnoticed.
   */
  async #checkLine(): Promise<void> {
    await this.#probe?.promise.catch(() => {});
    await this.livenessPing({ timeoutMs: BEAT_TIMEOUT_MS });
  }

  #recordLivenessFailure(error: Error): void {
    if (this.#connection.meter.isCatchingUp) return;
    this.#misses += 1;
    if (this.#misses < MISSES_TO_DROP) return;
    this.#misses = 0;
    const meta = { reason: error.message, event: "LIVENESS_TIMEOUT", reasonCode: "liveness_timeout" };
    this.#connection.drop("Liveness check timed out", meta);
  }
}

function toTimeoutError(error: unknown, label: string, timeoutMs: number): Error {
  return error instanceof PingTimeoutError ? new Error(`${label} timed out (${timeoutMs}ms)`) : asError(error);
}
