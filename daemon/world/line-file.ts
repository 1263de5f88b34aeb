import { appendFile } from "node:fs/promises";
import type { z } from "zod";
import { readTextFile, replaceTextFile } from "./text-file.ts";

/** A list that outlives the daemon and mostly grows: a line of JSON an entry, in a file that only its owner can read. */
export class LineFile<Schema extends z.ZodType> {
  readonly #path: string;
  readonly #schema: Schema;
  /** What waits to be added to the file. */
  #batch: { text: string } | undefined;
  #writing = Promise.resolve();

  constructor(path: string, schema: Schema) {
    this.#path = path;
    this.#schema = schema;
  }

  /** Empty when there is no file yet. A line that a crash cut off at the end is dropped; any other damage is an error. */
  async read(): Promise<z.infer<Schema>[]> {
    const lines = ((await readTextFile(this.#path)) ?? "").split("\n");
    const torn = lines.pop();
    try {
      const entries = lines.map((line) => this.#schema.parse(JSON.parse(line)));
      if (torn) await this.replace(entries);
      return entries;
    } catch (error) {
      throw new Error(`${this.#path} is damaged. Mend or remove it.`, { cause: error });
    }
  }

  /** For a list that has been read or replaced. Comes back at once; entries that follow quickly are written together. */
  append(entry: z.infer<Schema>): void {
    const batch = this.#batch ?? { text: "" };
    batch.text += `${JSON.stringify(entry)}\n`;
    if (this.#batch) return;
    this.#batch = batch;
    void this.#write(async () => {
      if (this.#batch === batch) this.#batch = undefined;
      await appendFile(this.#path, batch.text, { mode: 0o600 });
    });
  }

  /** A crash leaves the old list or the new one. */
  replace(entries: readonly z.infer<Schema>[]): Promise<void> {
    const text = entries.map((entry) => `${JSON.stringify(entry)}\n`).join("");
    this.#batch = undefined;
    return this.#write(() => replaceTextFile(this.#path, text));
  }

  /** Resolves when everything so far is on the disk, or has failed and been logged. */
  get written(): Promise<void> {
    return this.#writing;
  }

  #write(act: () => Promise<void>): Promise<void> {
    this.#writing = this.#writing
      .then(act)
      .catch((error: unknown) => console.error(`[LineFile] ${this.#path}:`, error));
    return this.#writing;
  }
}
