import { Listeners } from "./listeners.ts";

/**
 * Lets code call something that stands on a higher floor. That part connects itself here once it has been loaded, and a
 * later one may take its place.
 */
export class Port<Value> {
  readonly #listeners = new Listeners();
  #current: Value | null = null;

  get current(): Value | null {
    return this.#current;
  }

  /** Gives back what disconnects it, unless another one has taken its place. */
  connect(value: Value): () => void {
    this.#set(value);
    return () => {
      if (this.#current === value) this.#set(null);
    };
  }

  /** For what must not get lost while the app starts: `tell` is called once, now or when something is connected. */
  whenConnected(tell: (value: Value) => void): void {
    if (this.#current !== null) return tell(this.#current);
    const stop = this.subscribe(() => {
      if (this.#current === null) return;
      stop();
      tell(this.#current);
    });
  }

  subscribe(listener: () => void): () => void {
    return this.#listeners.add(listener);
  }

  #set(value: Value | null): void {
    this.#current = value;
    this.#listeners.call();
  }
}
