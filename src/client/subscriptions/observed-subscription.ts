import type { SessionOutboundMessage } from "../../protocol/session-messages.ts";

/** The answer that opens a subscription: the state, and the id that its updates carry. */
export interface SubscriptionSnapshot {
  subscriptionId?: string | null | undefined;
  /** A text says why there is no subscription. */
  error?: unknown;
}

export interface SubscriptionListener<Snapshot> {
  /** The state at the start, and again after every reconnection. */
  snapshot(payload: Snapshot): void;
  /** A message for this subscription, whole. Pick by `type`. */
  update(message: SessionOutboundMessage): void;
  /** A start failed. The next connection tries again, unless the subscription is released. */
  error?(error: Error): void;
}

/** A standing interest in something that the daemon holds. Outlives the connection; lasts until it is released. */
export interface ObservedSubscription<Snapshot> {
  /** Given by the daemon: none before the first snapshot, another one after each reconnection. */
  readonly subscriptionId: string | undefined;
  /** The first snapshot, or why the first start failed. It need not be awaited. */
  readonly ready: Promise<Snapshot>;
  subscribe(listener: SubscriptionListener<Snapshot>): () => void;
  /** Ends it: listeners hear nothing more from now on. Fails when the daemon could not be told. */
  release(): Promise<void>;
}
