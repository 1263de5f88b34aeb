import { createDeferred } from "../../base/deferred.ts";
import type { SessionOutboundMessage } from "../../protocol/session-messages.ts";
import { asError } from "../errors.ts";
import type { ObservedSubscription, SubscriptionListener, SubscriptionSnapshot } from "./observed-subscription.ts";

export interface SubscriptionStart<Snapshot> {
  /** Asks the daemon for the subscription, and hands over the answer while it is being delivered: a push may be next. */
  start(deliver: (payload: Snapshot) => void): Promise<unknown>;
  /** Hears of a failed start after the listeners. */
  startFailed?(error: Error): void;
}

export interface SubscriptionHooks {
  /** Settles when there is a connection to start on, or none to hope for. */
  connected(): Promise<void>;
  /** Tells the daemon that this subscription is no longer wanted. */
  release(subscriptionId: string): Promise<void>;
  /** Takes errors that reach no caller. */
  failed(error: unknown): void;
}

interface OwnedSubscriptionOptions<Snapshot> extends SubscriptionStart<Snapshot> {
  /** There is nothing left to do for it. */
  released(): void;
}

export class OwnedSubscription<Snapshot extends SubscriptionSnapshot> implements ObservedSubscription<Snapshot> {
  readonly #hooks: SubscriptionHooks;
  readonly #options: OwnedSubscriptionOptions<Snapshot>;
  readonly #listeners = new Set<SubscriptionListener<Snapshot>>();
  readonly #ready = createDeferred<Snapshot>();
  /** Snapshots come by once more, as messages. */
  readonly #snapshots = new WeakSet<object>();
  #subscriptionId: string | undefined;
  /** Stands for the start on the present connection, under way or done; null while there is none. */
  #start: object | null = null;
  #startOver: Promise<void> = Promise.resolve();
  #isFirstStart = true;
  #released: Promise<void> | null = null;

  constructor(hooks: SubscriptionHooks, options: OwnedSubscriptionOptions<Snapshot>) {
    this.#hooks = hooks;
    this.#options = options;
  }

  get subscriptionId(): string | undefined {
    return this.#subscriptionId;
  }

  get ready(): Promise<Snapshot> {
    return this.#ready.promise;
  }

  subscribe(listener: SubscriptionListener<Snapshot>): () => void {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  }

  release(): Promise<void> {
    this.#released ??= this.#release();
    return this.#released;
  }

  /** Does nothing when it has been started on this connection already, or released. */
  start(): void {
    if (!this.#start && !this.#released) this.#startOver = this.#run((this.#start = {}));
  }

  /** The connection is gone, and the id with it. */
  interrupt(): void {
    this.#start = null;
    this.#subscriptionId = undefined;
  }

  receive(message: SessionOutboundMessage): void {
    if (!("payload" in message && this.#snapshots.has(message.payload))) this.#tell((to) => to.update(message));
  }

  /** Nothing more comes, and waiting for the first snapshot fails with the reason. */
  end(reason: unknown): void {
    this.#listeners.clear();
    this.#ready.reject(reason);
  }

  async #run(start: object): Promise<void> {
    try {
      if (this.#isFirstStart) await this.#hooks.connected();
      if (!this.#released) await this.#options.start((payload) => this.#deliver(start, payload));
    } catch (thrown) {
      const error = asError(thrown);
      const wasCutOff = this.#start !== start;
      if (!wasCutOff) this.#start = null;
      // A restart that was cut off is no failure to report: the next connection starts the subscription again. But
      // callers wait for the first start, and have to learn that it failed.
      if (wasCutOff && !this.#isFirstStart) return;
      this.#isFirstStart = false;
      this.#ready.reject(error); // First: a listener may release the subscription, which rejects it too.
      this.#tell((to) => to.error?.(error));
      this.#options.startFailed?.(error);
    }
  }

  #deliver(start: object, payload: Snapshot): void {
    if (this.#start !== start) return;
    this.#isFirstStart = false;
    this.#subscriptionId = payload.subscriptionId ?? undefined;
    this.#snapshots.add(payload);
    this.#tell((to) => to.snapshot(payload));
    this.#ready.resolve(payload);
  }

  async #release(): Promise<void> {
    this.end(new Error("Subscription released"));
    await this.#startOver; // An answer under way brings an id that has to be given back.
    const id = this.#subscriptionId;
    this.interrupt();
    this.#options.released();
    if (id !== undefined) await this.#hooks.release(id);
  }

  #tell(tell: (listener: SubscriptionListener<Snapshot>) => void): void {
    for (const listener of this.#listeners) {
      try {
        tell(listener);
      } catch (error) {
        this.#hooks.failed(error);
      }
    }
  }
}
