import { createDeferred, type Deferred } from "../../base/deferred.ts";
import type { SessionOutboundMessage } from "../../protocol/session-messages.ts";
import { asError, DaemonConnectionError } from "../errors.ts";

/** Looks at a delivered message: a result, or null to go on waiting. */
export type WaiterPredicate<Result> = (message: SessionOutboundMessage) => Result | null;

export interface Wait<Result> {
  promise: Promise<Result>;
  /** Does nothing once the wait is over. */
  cancel(error: Error): void;
}

interface Waiter {
  /** Whether the message ended the wait. */
  offer(message: SessionOutboundMessage): boolean;
  reject: Deferred<never>["reject"];
  timer: ReturnType<typeof setTimeout> | undefined;
  timeoutMs: number;
  requestId: string | undefined;
}

/** The waits for messages from the daemon. */
export class Waiters {
  /** By the request whose answer they wait for, so that a message costs the same however many there are. */
  readonly #waiters = new Map<string | undefined, Set<Waiter>>();

  get isEmpty(): boolean {
    return this.#waiters.size === 0;
  }

  /**
   * Waits for at most `timeoutMs`, or without an end for 0. With a request id it only looks at messages that name that
   * request in their payload, without one at every message. A rejection that is not awaited stays quiet.
   */
  waitForWithCancel<Result>(
    predicate: WaiterPredicate<Result>,
    timeoutMs = 30_000,
    { requestId }: { requestId?: string } = {},
  ): Wait<Result> {
    const { promise, resolve, reject } = createDeferred<Result>();
    const offer = (message: SessionOutboundMessage) => {
      const result = predicate(message);
      if (result !== null) resolve(result);
      return result !== null;
    };
    const waiter: Waiter = { offer, reject, timer: undefined, timeoutMs, requestId };
    const others = this.#waiters.get(requestId);
    if (others) others.add(waiter);
    else this.#waiters.set(requestId, new Set([waiter]));
    this.#startTimer(waiter);
    return { promise, cancel: (error) => this.#reject(waiter, error) };
  }

  resolveWaiters(message: SessionOutboundMessage): void {
    this.#offer(undefined, message);
    const requestId = requestIdOf(message);
    if (requestId !== undefined) this.#offer(requestId, message);
  }

  /** Gives the request its whole time again: something of it has arrived at the other end. */
  prolongWaitersForRequestId(requestId: string): void {
    for (const waiter of this.#waiters.get(requestId) ?? []) this.#startTimer(waiter);
  }

  rejectWaitersForRequestId(requestId: string, error: Error): void {
    for (const waiter of this.#waiters.get(requestId) ?? []) this.#reject(waiter, error);
  }

  clearWaiters(error: Error): void {
    for (const waiters of this.#waiters.values()) {
      for (const waiter of waiters) this.#reject(waiter, error);
    }
  }

  #offer(requestId: string | undefined, message: SessionOutboundMessage): void {
    for (const waiter of this.#waiters.get(requestId) ?? []) {
      try {
        if (waiter.offer(message)) this.#remove(waiter);
      } catch (error) {
        this.#reject(waiter, asError(error));
      }
    }
  }

  #startTimer(waiter: Waiter): void {
    const { timeoutMs } = waiter;
    clearTimeout(waiter.timer);
    if (timeoutMs <= 0) return;
    const error = new DaemonConnectionError(`Timeout waiting for message (${timeoutMs}ms)`, "DAEMON_REQUEST_TIMEOUT");
    waiter.timer = setTimeout(() => this.#reject(waiter, error), timeoutMs);
  }

  #reject(waiter: Waiter, error: Error): void {
    this.#remove(waiter);
    waiter.reject(error);
  }

  #remove(waiter: Waiter): void {
    clearTimeout(waiter.timer);
    const others = this.#waiters.get(waiter.requestId);
    others?.delete(waiter);
    if (others?.size === 0) this.#waiters.delete(waiter.requestId);
  }
}

function requestIdOf(message: SessionOutboundMessage): string | undefined {
  if (!("payload" in message) || !("requestId" in message.payload)) return undefined;
  const { requestId } = message.payload;
  return typeof requestId === "string" ? requestId : undefined;
}
