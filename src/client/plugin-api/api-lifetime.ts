import type { DaemonClient } from "../daemon-client.ts";
import type { ObservedSubscription, SubscriptionListener } from "../subscriptions/observed-subscription.ts";

interface Subscription {
  release: () => Promise<void>;
}

/** Holds what an API has opened, so that all of it ends with the API. */
export class ApiLifetime {
  readonly #client: DaemonClient;
  readonly #source = new AbortController();
  readonly #releases = new Set<() => Promise<void>>();
  readonly #outer: AbortSignal | undefined;
  readonly #end = () =>
    void this.dispose().catch((error: unknown) => console.error("API subscription cleanup failed", error));
  #disposed: Promise<void> | undefined;

  /** Ends with the signal, too. */
  constructor(client: DaemonClient, outer: AbortSignal | undefined) {
    this.#client = client;
    this.#outer = outer;
    if (outer?.aborted) this.#end();
    else outer?.addEventListener("abort", this.#end, { once: true });
  }

  get signal(): AbortSignal {
    return this.#source.signal;
  }

  requireLive(): void {
    if (this.signal.aborted) throw new Error("Ruvak API is disposed");
  }

  /** Opens a subscription. Release it with what this gives, so that it is not kept. */
  own<Opened extends Subscription>(open: () => Opened): { subscription: Opened; release: () => Promise<void> } {
    this.requireLive();
    const subscription = open();
    const release = async () => {
      try {
        await subscription.release();
      } catch (error) {
        // A host that is gone has nothing left to release.
        if (this.#client.isConnected) throw error;
      } finally {
        this.#releases.delete(release);
      }
    };
    this.#releases.add(release);
    return { subscription, release };
  }

  /** Releases everything, and fails when some of it can't be released. Every call gives the same promise. */
  dispose(): Promise<void> {
    this.#disposed ??= this.#releaseAll();
    return this.#disposed;
  }

  async #releaseAll(): Promise<void> {
    this.#source.abort();
    this.#outer?.removeEventListener("abort", this.#end);
    const results = await Promise.allSettled(Array.from(this.#releases, (release) => release()));
    const reasons = results.flatMap((result) => (result.status === "rejected" ? [result.reason as unknown] : []));
    if (reasons.length > 0) throw new AggregateError(reasons, "Failed to release API subscriptions");
  }
}

/** What a plugin gets of a subscription: to end it there is to end it here. */
export function describeOwned<Snapshot>({
  subscription,
  release,
}: {
  subscription: ObservedSubscription<Snapshot>;
  release: () => Promise<void>;
}) {
  return {
    ready: subscription.ready,
    subscribe: (listener: SubscriptionListener<Snapshot>) => subscription.subscribe(listener),
    release,
    get subscriptionId() {
      return subscription.subscriptionId;
    },
  };
}

/** For a subscription whose end need not be awaited. A failure is logged. */
export function releaseLater(release: () => Promise<void>): () => void {
  return () => void release().catch((error: unknown) => console.error("Event subscription cleanup failed", error));
}
