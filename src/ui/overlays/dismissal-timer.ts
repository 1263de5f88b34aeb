interface Timed {
  id: number;
  /** Null: it stays. */
  durationMs: number | null;
}

/** Calls back with the id of what is shown when its time is up. While paused, the time stands still. */
export class DismissalTimer {
  readonly #onDismiss: (id: number) => void;
  #shown: Timed | null = null;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #deadline: number | undefined;
  #remaining = 0;

  constructor(onDismiss: (id: number) => void) {
    this.#onDismiss = onDismiss;
  }

  /** Starts the time anew, unless the same thing has been shown already. */
  show(next: Timed | null): void {
    if (next?.id === this.#shown?.id && next?.durationMs === this.#shown?.durationMs) return;
    this.stop();
    this.#shown = next;
    if (next && next.durationMs !== null) this.#run(next.id, next.durationMs);
  }

  pause(): void {
    if (this.#deadline === undefined) return;
    this.#remaining = Math.max(0, this.#deadline - Date.now());
    this.#halt();
  }

  resume(): void {
    if (!this.#shown || this.#deadline !== undefined) return;
    const { id, durationMs } = this.#shown;
    if (durationMs !== null) this.#run(id, this.#remaining || durationMs);
  }

  stop(): void {
    this.#halt();
    this.#shown = null;
    this.#remaining = 0;
  }

  #run(id: number, ms: number): void {
    const remaining = Math.max(0, ms);
    this.#deadline = Date.now() + remaining;
    this.#timer = setTimeout(() => this.#onDismiss(id), remaining);
  }

  #halt(): void {
    clearTimeout(this.#timer);
    this.#deadline = undefined;
  }
}
