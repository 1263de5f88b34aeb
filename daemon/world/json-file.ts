import type { z } from "zod";
import { readTextFile, replaceTextFile } from "./text-file.ts";

/** A record that outlives the daemon, in a file that only its owner can read. */
export class JsonFile<Schema extends z.ZodType> {
  readonly #path: string;
  readonly #schema: Schema;
  #writing = Promise.resolve();
  /** What waits for the write that is under way, and the promise that it will be written. */
  #next: string | undefined;
  #nextWritten = Promise.resolve();

  constructor(path: string, schema: Schema) {
    this.#path = path;
    this.#schema = schema;
  }

  /** Nothing when there is no file yet. Throws when there is one that can't be read, rather than start anew over it. */
  async read(): Promise<z.infer<Schema> | undefined> {
    const text = await readTextFile(this.#path);
    if (text === null) return undefined;
    try {
      return this.#schema.parse(JSON.parse(text));
    } catch (error) {
      throw new Error(`${this.#path} is damaged. Mend or remove it.`, { cause: error });
    }
  }

  /** Resolves when this record or a newer one is on the disk. A crash leaves the old record or the new one. */
  write(value: z.infer<Schema>): Promise<void> {
    const isFirst = this.#next === undefined;
    this.#next = `${JSON.stringify(value, null, 2)}\n`;
    if (!isFirst) return this.#nextWritten;
    this.#nextWritten = this.#writing.then(() => {
      const text = this.#next!;
      this.#next = undefined;
      return replaceTextFile(this.#path, text);
    });
    this.#writing = this.#nextWritten.catch(() => {});
    return this.#nextWritten;
  }

  /** Resolves when no write is under way. */
  get written(): Promise<void> {
    return this.#writing;
  }
}
