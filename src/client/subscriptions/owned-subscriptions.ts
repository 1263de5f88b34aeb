/*
 * Keeps the set of subscriptions that are to survive reconnections and leads incoming messages to
 * them by subscription id. A subscription enters the set in `observe` and leaves it when its
 * release calls `released`, or when `close` empties the set. In between, `disconnected` takes its
 * id away and `restore` starts it again, so a message finds it only after a snapshot has brought
 * the new id.
 */
import type { SessionOutboundMessage } from "../../protocol/session-messages.ts";
import type { ObservedSubscription, SubscriptionSnapshot } from "./observed-subscription.ts";
import { OwnedSubscription, type SubscriptionHooks, type SubscriptionStart } from "./owned-subscription.ts";

/**
 * Names no member whose type depends on the snapshot, so subscriptions with different snapshots
 * fit in one set.
 */
type Held = Pick<OwnedSubscription<object>, "subscriptionId" | "start" | "interrupt" | "receive" | "end">;

/** The subscriptions of one client. Each new connection starts them again. */
export class OwnedSubscriptions {
  readonly #hooks: SubscriptionHooks;
  readonly #held = new Set<Held>();

  constructor(hooks: SubscriptionHooks) {
    this.#hooks = hooks;
  }

  /** The signal releases the subscription. */
  observe<Snapshot extends SubscriptionSnapshot>({
    signal,
    ...options
  }: SubscriptionStart<Snapshot> & { signal?: AbortSignal | undefined }): ObservedSubscription<Snapshot> {
    const released = () => {
      this.#held.delete(subscription);
      signal?.removeEventListener("abort", abort);
    };
    const subscription = new OwnedSubscription<Snapshot>(this.#hooks, { ...options, released });
    const abort = () => {
      // Comes before the release, which ends the subscription with a reason of its own: the first
      // rejection of `ready` stands, so waiting callers get the signal's reason.
      subscription.end(signal?.reason ?? new Error("Subscription aborted"));
      subscription.release().catch((error: unknown) => this.#hooks.failed(error));
    };
    this.#held.add(subscription);
    // With a signal that has aborted already, the release is under way before `start` below, which
    // then does nothing, and no request goes out.
    if (signal?.aborted) abort();
    else signal?.addEventListener("abort", abort);
    subscription.start();
    return subscription;
  }

  /** Whether the message is for a subscription that is still held. */
  owns(message: SessionOutboundMessage): boolean {
    return this.#find(message) !== undefined;
  }

  receive(message: SessionOutboundMessage): void {
    this.#find(message)?.receive(message);
  }

  restore(): void {
    for (const subscription of this.#held) subscription.start();
  }

  disconnected(): void {
    for (const subscription of this.#held) subscription.interrupt();
  }

  close(reason: Error): void {
    // Does not tell the daemon: listeners are dropped and a `ready` that is still pending fails
    // with the reason.
    for (const subscription of this.#held) subscription.end(reason);
    this.#held.clear();
  }

  #find(message: SessionOutboundMessage): Held | undefined {
    const id = subscriptionIdOf(message);
    if (id === undefined) return undefined;
    for (const subscription of this.#held) if (subscription.subscriptionId === id) return subscription;
    return undefined;
  }
}

function subscriptionIdOf(message: object): string | undefined {
  // The id may sit in the payload or on the message itself: `{ payload: { subscriptionId: "1" } }`
  // and `{ subscriptionId: "1" }` both give "1". A null id gives undefined and matches nothing.
  const holder = "payload" in message ? message.payload : message;
  if (typeof holder !== "object" || holder === null || !("subscriptionId" in holder)) return undefined;
  return typeof holder.subscriptionId === "string" ? holder.subscriptionId : undefined;
}
