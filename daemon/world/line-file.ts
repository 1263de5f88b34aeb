import { closeSync, mkdirSync, openSync, renameSync, writeFileSync, writeSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { dirname } from "node:path";
import type { z } from "zod";
import { DamagedFileError, setAside } from "./damaged-file.ts";

/**
 * A list that outlives the daemon and mostly grows: a line of JSON an entry, in a file that only its owner can read.
 *
 * What is added is written when the call comes back. From then on the system has it, whatever becomes of the daemon, so
 * that clients can be told of it. Writing at once takes some microseconds, a tenth of what waiting for it would take.
 */
export class LineFile<Schema extends z.ZodType> {
  readonly #path: string;
  readonly #schema: Schema;
  /** In bytes, up to the end of the last whole line. */
  #length = 0;

  constructor(path: string, schema: Schema) {
    this.#path = path;
    this.#schema = schema;
  }

  /** In bytes. */
  get length(): number {
    return this.#length;
  }

  /**
   * No entries when there is no file yet. It is torn when it lacks something: it ends within a line, or has some that
   * can't be understood. Of these a copy is set aside.
   */
  async read(): Promise<{ entries: z.infer<Schema>[]; isTorn: boolean }> {
    const bytes = await readFile(this.#path).catch((error: NodeJS.ErrnoException) => {
      if (error.code !== "ENOENT") throw error;
      return Buffer.alloc(0);
    });
    this.#length = bytes.lastIndexOf("\n") + 1;
    const lines = bytes.toString("utf8", 0, this.#length).split("\n").slice(0, -1);
    let damage: DamagedFileError | undefined;
    const entries = lines.flatMap((line) => {
      try {
        return [this.#schema.parse(JSON.parse(line))];
      } catch (error) {
        damage ??= new DamagedFileError(this.#path, error);
        return [];
      }
    });
    if (damage) await setAside(damage, true);
    return { entries, isTorn: damage !== undefined || this.#length < bytes.length };
  }

  /** For a list that has been read or replaced. Throws when that can't be written; then the list is as before. */
  append(entries: readonly z.infer<Schema>[]): void {
    const text = Buffer.from(entries.map(toLine).join(""));
    const file = openSync(this.#path, "r+");
    try {
      // By its place, so that it covers what is left of an entry that could only be written in part.
      for (let written = 0; written < text.length;) {
        written += writeSync(file, text, written, text.length - written, this.#length + written);
      }
    } finally {
      closeSync(file);
    }
    this.#length += text.length;
  }

  /** Throws when that can't be done. In any case, even when the power goes, the file holds the old list or the new one. */
  replace(entries: readonly z.infer<Schema>[]): void {
    const text = entries.map(toLine).join("");
    mkdirSync(dirname(this.#path), { recursive: true });
    // Waits for the disk, unless there is no old list to lose.
    writeFileSync(`${this.#path}.new`, text, { mode: 0o600, flush: this.#length > 0 });
    renameSync(`${this.#path}.new`, this.#path);
    this.#length = Buffer.byteLength(text);
  }
}

function toLine(entry: unknown): string {
  return `${JSON.stringify(entry)}\n`;
}
