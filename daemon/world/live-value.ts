import { dequal } from "dequal";
import { createSerialQueue } from "../../src/base/serial-queue.ts";

/**
 * Something that takes a while to read and can change at any time. The reading must not fail. `pauseAfter` says for how many
 * milliseconds a value is good, so that large ones don't come one on the heels of another; the latest always comes.
 */
export class LiveValue<Value extends object> {
  readonly #read: () => Promise<Value>;
  readonly #oneAfterAnother = createSerialQueue();
  readonly #pauseAfter: (value: Value) => number;
  #known: Value | undefined;
  #nextAt = 0;

  constructor(read: () => Promise<Value>, pauseAfter: (value: Value) => number = () => 0) {
    this.#read = read;
    this.#pauseAfter = pauseAfter;
  }

  read(): Promise<Value> {
    return this.#oneAfterAnother(() => this.#readNow());
  }

  async #readNow(): Promise<Value> {
    const value = await this.#read();
    this.#nextAt = Date.now() + this.#pauseAfter(value);
    return (this.#known = value);
  }

  /** Tells what is new since the first `read`. Gives back what ends it. */
  follow(watch: (onChange: () => void) => () => void, tell: (value: Value) => void): () => void {
    let isWaiting = false;
    let isOver = false;
    const stop = watch(() => {
      if (isWaiting) return;
      isWaiting = true;
      void this.#oneAfterAnother(async () => {
        const pause = this.#nextAt - Date.now();
        if (pause > 0 && !isOver) await new Promise((resolve) => setTimeout(resolve, pause).unref());
        isWaiting = false;
        const before = this.#known;
        if (isOver || !before) return;
        const value = await this.#readNow();
        if (!isOver && !dequal(before, value)) tell(value);
      });
    });
    return () => {
      isOver = true;
      stop();
    };
  }
}
