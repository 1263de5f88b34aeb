const AUTOSAVE_DELAY_MS = 800;

/** Knows when a text is to be saved: a moment after the last key, but not while the person is asked whether to throw it away. */
export class SaveClock {
  readonly #save: () => void;
  #timer: ReturnType<typeof setTimeout> | null = null;
  #isHeldBack = false;
  #isOwed = false;

  constructor(save: () => void) {
    this.#save = save;
  }

  /** Whether the text will be saved in a moment. */
  get isRunning(): boolean {
    return this.#timer !== null;
  }

  /** Whether the person has been asked, and nothing has spoken for the text since. */
  get isHeldBack(): boolean {
    return this.#isHeldBack;
  }

  /** Whether the text is to be saved as soon as that is possible. */
  get isOwed(): boolean {
    return this.#isOwed && !this.#isHeldBack;
  }

  /** From now, and not from an earlier start. */
  start(): void {
    this.stop();
    if (this.#isHeldBack) {
      this.#isOwed = true;
      return;
    }
    this.#timer = setTimeout(() => {
      this.#timer = null;
      this.#save();
    }, AUTOSAVE_DELAY_MS);
  }

  stop(): void {
    if (this.#timer !== null) clearTimeout(this.#timer);
    this.#timer = null;
  }

  /** To be called when the text should be saved and can't be, since an earlier one is on its way. */
  owe(): void {
    this.#isOwed = true;
  }

  /** To be called when the latest text is on its way. */
  settle(): void {
    this.stop();
    this.#isOwed = false;
  }

  /** The returned function ends it, and tells whether a save is due. A key ends it too. */
  holdBack(): () => boolean {
    const wasRunning = this.isRunning;
    this.stop();
    this.#isHeldBack = true;
    return () => {
      if (!this.#isHeldBack) return false;
      this.#isHeldBack = false;
      return wasRunning || this.#isOwed;
    };
  }

  /** The person types on. */
  goOn(): void {
    this.#isHeldBack = false;
  }
}
