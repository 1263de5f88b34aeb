/** Those who want to hear of one thing, each once. */
export class Listeners<Event = void> {
  readonly #failed: (error: unknown) => void;
  readonly #listeners = new Set<(event: Event) => void>();

  /** With `failed`, a listener that throws is reported there, and the others still hear. */
  constructor(failed = rethrow) {
    this.#failed = failed;
  }

  get size(): number {
    return this.#listeners.size;
  }

  /** Gives back what removes the listener again. */
  add(listener: (event: Event) => void): () => void {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  }

  call(event: Event): void {
    for (const listener of [...this.#listeners]) {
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
