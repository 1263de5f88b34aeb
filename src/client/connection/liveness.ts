import { createDeferred, type Deferred } from "../../base/deferred.ts";
import { asError } from "../errors.ts";
import type { DaemonConnection } from "./daemon-connection.ts";

declare const performance: { now(): number }; // Phones have it, their types do not.

const BEAT_MS = 10_000;
const BEAT_TIMEOUT_MS = 15_000;
const MISSES_TO_DROP = 2;
/** In bytes a millisecond, some 250 kbit/s. A line that is slower is given up while it carries a large message. */
const SLOWEST_LINE = 32;

class PingTimeoutError extends Error {}

export interface PingOptions {
  timeoutMs?: number;
}

interface Probe extends Deferred<number> {
  startedAt: number;
  /** What had been sent by then. */
  sentLength: number;
  timer: ReturnType<typeof setTimeout>;
}

/** Frame pings: how far away the daemon is, and whether it is there at all. */
export class Liveness {
  readonly #connection: DaemonConnection;
  #probe: Probe | null = null;
  #beat: ReturnType<typeof setTimeout> | undefined;
  #misses = 0;
  #lastRttMs: number | null = null;
  /** What the daemon has received for certain, and when it said so: by a clock that goes on while a phone sleeps. */
  #arrived = { length: 0, at: 0 };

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
    this.#arrived = { length: this.#connection.sentLength, at: Date.now() };
    this.#scheduleBeat();
  }

  /** Whether a slow line may still carry what was sent, pictures for example. Pings wait behind it, and say nothing. */
  get isCatchingUp(): boolean {
    const { length, at } = this.#arrived;
    return this.#connection.sentLength - length > (Date.now() - at) * SLOWEST_LINE;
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
    if (!probe) return;
    this.#arrived = { length: probe.sentLength, at: Date.now() };
    probe.resolve(performance.now() - probe.startedAt);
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
    const { sentLength } = this.#connection;
    const probe: Probe = { ...createDeferred<number>(), startedAt: performance.now(), sentLength, timer };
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

  /** Shares no ping that only measures the latency: when that fails it proves nothing, and a silent line would stay. */
  async #checkLine(): Promise<void> {
    await this.#probe?.promise.catch(() => {});
    await this.livenessPing({ timeoutMs: BEAT_TIMEOUT_MS });
  }

  #recordLivenessFailure(error: Error): void {
    if (this.isCatchingUp) return;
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
