declare const performance: { now(): number }; // Phones have it, their types do not.

/** In bytes a millisecond, some 250 kbit/s. A line that is slower is given up while it carries a large message. */
const SLOWEST_LINE = 32;

/** What is known of a line by what was sent on it, and by when the daemon answers. */
export class LineMeter {
  /** Of all frames so far, in bytes or, for texts, in characters. */
  #sentLength = 0;
  /** What the daemon has received for certain, and when it said so: by a clock that goes on while a phone sleeps. */
  #arrived = { length: 0, at: 0 };
  #shortestAnswerMs = Infinity;

  /** A new line. */
  restart(): void {
    this.#arrived = { length: this.#sentLength, at: Date.now() };
    this.#shortestAnswerMs = Infinity;
  }

  count(length: number): void {
    this.#sentLength += length;
  }

  /**
   * To be called when a question is sent. Call the result when its answer comes: it gives the milliseconds in between.
   */
  ask(): () => number {
    const length = this.#sentLength;
    const startedAt = performance.now();
    return () => {
      const duration = performance.now() - startedAt;
      this.#arrived = { length: Math.max(length, this.#arrived.length), at: Date.now() };
      this.#shortestAnswerMs = Math.min(duration, this.#shortestAnswerMs);
      return duration;
    };
  }

  /** The rest of an answer's time it has waited behind what was sent before. */
  get shortestAnswerMs(): number {
    return this.#shortestAnswerMs;
  }

  /**
   * Whether a slow line may still be busy with what was sent, such as pictures. Pings wait behind that, so a ping
   * without an answer does not prove then that the line is dead.
   */
  get isCatchingUp(): boolean {
    const { length, at } = this.#arrived;
    return this.#sentLength - length > (Date.now() - at) * SLOWEST_LINE;
  }
}
