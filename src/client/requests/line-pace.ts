import type { LineMeter } from "../connection/line-meter.ts";

const LEAST = 16_384;
const MOST = 262_144;
/** How long a stage should take. Whatever else is said waits behind it. */
const SHORT_MS = 200;
const LONG_MS = 600;

interface Options {
  meter: LineMeter;
  /** Resolves when the daemon has answered, and so has all that was sent before. */
  ask: () => Promise<unknown>;
  /** The first one, while nothing is known of the line. */
  stageSize: number;
}

/**
 * Keeps what is long from filling the line: whatever else is said waits behind it, and so do the signs of life without
 * which the line is given up. After each stage the daemon is asked how far it is, and two stages are on their way at most.
 */
export class LinePace {
  readonly #options: Options;
  #stageSize: number;
  #sentLength = 0;
  #lastStage = Promise.resolve();

  constructor(options: Options) {
    this.#options = options;
    this.#stageSize = options.stageSize;
  }

  /** In bytes. A longer frame would hold up the rest. */
  get stageSize(): number {
    return this.#stageSize;
  }

  /** When this is true, await `makeRoom` before sending the next frame. */
  get isStageFull(): boolean {
    return this.#sentLength >= this.#stageSize;
  }

  /** `onArrival` hears when the daemon has all that was sent by now. */
  async makeRoom(onArrival: () => void): Promise<void> {
    this.#sentLength = 0;
    await this.#lastStage;
    this.#lastStage = this.#reachStage().then(onArrival, () => {});
  }

  count(length: number): void {
    this.#sentLength += length;
  }

  async #reachStage(): Promise<void> {
    const { meter, ask } = this.#options;
    const measure = meter.ask();
    await ask();
    const waited = measure() - meter.shortestAnswerMs;
    if (waited < SHORT_MS) this.#stageSize = Math.min(MOST, this.#stageSize * 2);
    if (waited > LONG_MS) this.#stageSize = Math.max(LEAST, this.#stageSize / 2);
  }
}
