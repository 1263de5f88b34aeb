import { createDeferred, type Deferred } from "../../base/deferred.ts";
import type { SessionOutboundMessage } from "../../protocol/session-messages.ts";
import { asError, DaemonConnectionError } from "../errors.ts";

/** Looks at a delivered message: a result, or null to go on waiting. Runs for every message, so it must be cheap. */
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
  requestId: string | undefined;
}

/** Those who wait for a message from the daemon. */
export class Waiters {
  readonly #waiters = new Set<Waiter>();

  /** Waits for at most `timeoutMs`, or without an end for 0. A rejection that nobody awaits stays quiet. */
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
    const waiter: Waiter = { offer, reject, timer: undefined, requestId };
    this.#waiters.add(waiter);
    if (timeoutMs > 0) {
      const error = new DaemonConnectionError(`Timeout waiting for message (${timeoutMs}ms)`, "DAEMON_REQUEST_TIMEOUT");
      waiter.timer = setTimeout(() => this.#reject(waiter, error), timeoutMs);
    }
    return { promise, cancel: (error) => this.#reject(waiter, error) };
  }

  resolveWaiters(message: SessionOutboundMessage): void {
    if (this.#waiters.size === 0) return;
    for (const waiter of [...this.#waiters]) {
      if (!this.#waiters.has(waiter)) continue; // An earlier one's result ended this wait.
      try {
        if (waiter.offer(message)) this.#remove(waiter);
      } catch (error) {
        this.#reject(waiter, asError(error));
      }
    }
  }

  rejectWaitersForRequestId(requestId: string, error: Error): void {
    for (const waiter of this.#waiters) if (waiter.requestId === requestId) this.#reject(waiter, error);
  }

  clearWaiters(error: Error): void {
    for (const waiter of this.#waiters) this.#reject(waiter, error);
  }

  #reject(waiter: Waiter, error: Error): void {
    this.#remove(waiter);
    waiter.reject(error);
  }

  #remove(waiter: Waiter): void {
    clearTimeout(waiter.timer);
    this.#waiters.delete(waiter);
  }
}
