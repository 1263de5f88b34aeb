import type { Follow, PushMessage } from "./message-family.ts";

type News = PushMessage | Uint8Array;
type Addressed = { type: string; payload?: object; subscriptionId?: string };
type Send = (news: Addressed | Uint8Array) => void;

/** One thing that a client is told of. Holds its news back until the client knows the subscription's id. */
export class Subscription {
  readonly id: string;
  /** Ends the updates. */
  readonly stop: () => void;
  readonly #send: Send;
  #heldBack: News[] | null = [];

  constructor(id: string, follow: Follow, send: Send) {
    this.id = id;
    this.#send = send;
    this.stop = follow((news) => {
      if (this.#heldBack) this.#heldBack.push(news);
      else this.#push(news);
    });
  }

  begin(): void {
    const news = this.#heldBack ?? [];
    this.#heldBack = null;
    for (const each of news) this.#push(each);
  }

  #push(news: News): void {
    const { id: subscriptionId } = this;
    if (!("type" in news)) this.#send(news);
    else if ("payload" in news) this.#send({ type: news.type, payload: { ...news.payload, subscriptionId } });
    else this.#send({ ...news, subscriptionId });
  }
}

/** All that one client is told of, until it releases it or goes away. */
export class Subscriptions {
  readonly #send: Send;
  readonly #open = new Map<string, Subscription>();
  #ended = false;

  constructor(send: Send) {
    this.#send = send;
  }

  /** Replaces the subscription with the same id. */
  open(id: string, follow: Follow): Subscription {
    if (this.#ended) throw new Error("The client is gone.");
    this.release(id);
    const subscription = new Subscription(id, follow, this.#send);
    this.#open.set(id, subscription);
    return subscription;
  }

  release(id: string): void {
    this.#open.get(id)?.stop();
    this.#open.delete(id);
  }

  end(): void {
    this.#ended = true;
    for (const id of this.#open.keys()) this.release(id);
  }
}
