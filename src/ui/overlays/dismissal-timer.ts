interface Timed {
  id: number;
  /** Null: it stays. */
  durationMs: number | null;
}

/** Calls back when the time of what is shown is up. While paused, the time stands still. */
export class DismissalTimer {
  readonly #onDismiss: () => void;
  #shown: Timed | null = null;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #deadline: number | undefined;
  #remaining = 0;

  constructor(onDismiss: () => void) {
    this.#onDismiss = onDismiss;
  }

  /** Starts the time anew, unless the same thing has been shown already. */
  show(next: Timed | null): void {
    if (next?.id === this.#shown?.id && next?.durationMs === this.#shown?.durationMs) return;
    this.stop();
    this.#shown = next;
    if (next && next.durationMs !== null) this.#run(next.durationMs);
  }

  pause(): void {
    if (this.#deadline === undefined) return;
    this.#remaining = Math.max(0, this.#deadline - Date.now());
    this.#halt();
  }

  resume(): void {
    const duration = this.#shown?.durationMs ?? null;
    if (duration !== null && this.#deadline === undefined) this.#run(this.#remaining || duration);
  }

  stop(): void {
    this.#halt();
    this.#shown = null;
    this.#remaining = 0;
  }

  #run(ms: number): void {
    const remaining = Math.max(0, ms);
    this.#deadline = Date.now() + remaining;
    this.#timer = setTimeout(this.#onDismiss, remaining);
  }

  #halt(): void {
    clearTimeout(this.#timer);
    this.#deadline = undefined;
  }
}
