const pause = 1000;

/**
 * Slows down the guessing of passwords: after a wrong one, the next from the same place is looked at a second later,
 * whichever connection it comes by.
 */
export class Guesses {
  #missedAt = -Infinity;

  /** How long the next has to wait, in milliseconds. */
  get wait(): number {
    const passed = Date.now() - this.#missedAt;
    return passed < 0 ? 0 : Math.max(0, pause - passed); // The clock may have been set back.
  }

  miss(): void {
    this.#missedAt = Date.now();
  }
}
