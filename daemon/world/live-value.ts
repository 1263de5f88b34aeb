import { dequal } from "dequal";
import { createSerialQueue } from "../../src/base/serial-queue.ts";

/** Something that takes a while to read and can change at any time. The reading must not fail. */
export class LiveValue<Value extends object> {
  readonly #read: () => Promise<Value>;
  readonly #oneAfterAnother = createSerialQueue();
  #known: Value | undefined;

  constructor(read: () => Promise<Value>) {
    this.#read = read;
  }

  read(): Promise<Value> {
    return this.#oneAfterAnother(async () => (this.#known = await this.#read()));
  }

  /** Tells what is new since the first `read`. Gives back what ends it. */
  follow(watch: (onChange: () => void) => () => void, tell: (value: Value) => void): () => void {
    let isWaiting = false;
    let isOver = false;
    const stop = watch(() => {
      if (isWaiting) return;
      isWaiting = true;
      void this.#oneAfterAnother(async () => {
        isWaiting = false;
        const before = this.#known;
        if (isOver || !before) return;
        this.#known = await this.#read();
        if (!isOver && !dequal(before, this.#known)) tell(this.#known);
      });
    });
    return () => {
      isOver = true;
      stop();
    };
  }
}
