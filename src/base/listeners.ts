/** The listeners to one kind of event, each once. */
export class Listeners<Event = void> {
  readonly #failed: (error: unknown) => void;
  /** Replaced, never changed: a listener that is added during a call is first called at the next one. */
  #listeners: readonly ((event: Event) => void)[] = [];

  /** With `failed`, a listener that throws is reported there, and the others still hear. */
  constructor(failed = rethrow) {
    this.#failed = failed;
  }

  get size(): number {
    return this.#listeners.length;
  }

  /** Gives back what removes the listener again. */
  add(listener: (event: Event) => void): () => void {
    if (!this.#listeners.includes(listener)) this.#listeners = [...this.#listeners, listener];
    return () => {
      this.#listeners = this.#listeners.filter((other) => other !== listener);
    };
  }

  call(event: Event): void {
    const listeners = this.#listeners;
    for (const listener of listeners) {
      if (this.#listeners !== listeners && !this.#listeners.includes(listener)) continue; // Just removed.
      try {
        listener(event);
      } catch (error) {
        this.#failed(error);
      }
    }
  }
}

function rethrow(error: unknown): void {
  throw error;
}
