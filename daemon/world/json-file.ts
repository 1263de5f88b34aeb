import type { z } from "zod";
import { readTextFile, replaceTextFile } from "./text-file.ts";

/** A record that outlives the daemon, in a file that only its owner can read. */
export class JsonFile<Schema extends z.ZodType> {
  readonly #path: string;
  readonly #schema: Schema;
  #writing = Promise.resolve();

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

  /** Writes follow each other; a crash leaves the old record or the new one. */
  write(value: z.infer<Schema>): Promise<void> {
    const text = `${JSON.stringify(value, null, 2)}\n`;
    const written = this.#writing.then(() => replaceTextFile(this.#path, text));
    this.#writing = written.catch(() => {});
    return written;
  }

  /** Resolves when no write is under way. */
  get written(): Promise<void> {
    return this.#writing;
  }
}
