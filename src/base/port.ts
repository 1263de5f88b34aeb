import { Listeners } from "./listeners.ts";

/** A place for something that stands above, which connects itself when it is there, and may do so anew. */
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

  subscribe(listener: () => void): () => void {
    return this.#listeners.add(listener);
  }

  #set(value: Value | null): void {
    this.#current = value;
    this.#listeners.call();
  }
}
