import { closeSync, fstatSync, ftruncateSync, openSync, readFileSync, readSync, writeSync } from "node:fs";
import { setImmediate } from "node:timers/promises";
import type { z } from "zod";
import { DamagedFileError, setAside } from "./damaged-file.ts";
import { replaceTextFileAtOnce } from "./text-file.ts";

export interface Lines<Schema extends z.ZodType> {
  entries: z.infer<Schema>[];
  isTorn: boolean;
}

const endOfFile = Buffer.alloc(64 * 1024);
/** Understanding them takes some milliseconds. */
const linesInAStep = 500;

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
  read(): Lines<Schema> {
    const steps = this.#read();
    for (;;) {
      const { done, value } = steps.next();
      if (done) return value;
    }
  }

  /** The same without holding up whatever else there is to do. */
  async readInSteps(): Promise<Lines<Schema>> {
    const steps = this.#read();
    for (;;) {
      const { done, value } = steps.next();
      if (done) return value;
      await setImmediate();
    }
  }

  *#read(): Generator<undefined, Lines<Schema>> {
    const read = () => readFileSync(this.#path);
    // A file that was there before and is missing may come back: beginning anew in its place would lose it.
    const bytes = this.#length > 0 ? read() : (whereThereIsOne(read) ?? Buffer.alloc(0));
    const length = (this.#length = bytes.lastIndexOf("\n") + 1);
    const lines = bytes.toString("utf8", 0, length).split("\n").slice(0, -1);
    const entries: z.infer<Schema>[] = [];
    let damage: DamagedFileError | undefined;
    for (const [index, line] of lines.entries()) {
      if (index % linesInAStep === linesInAStep - 1) yield;
      try {
        entries.push(this.#schema.parse(JSON.parse(line)));
      } catch (error) {
        damage ??= new DamagedFileError(this.#path, error);
      }
    }
    if (damage) setAside(damage, true);
    return { entries, isTorn: damage !== undefined || length < bytes.length };
  }

  /**
   * The last line with this text in it, of those that lie at the file's end. For looking at many files without reading
   * them whole. The beginning of a very long line may be missing.
   */
  findLastLine(text: string): string | undefined {
    const end = whereThereIsOne(() => readEnd(this.#path));
    const place = end?.lastIndexOf(text) ?? -1;
    if (!end || place < 0) return undefined;
    const next = end.indexOf("\n", place);
    return end.toString("utf8", end.lastIndexOf("\n", place) + 1, next < 0 ? end.length : next);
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
    } catch (error) {
      ftruncateSync(file, this.#length); // Else whole lines of it would be there when the list is read again.
      throw error;
    } finally {
      closeSync(file);
    }
    this.#length += text.length;
  }

  /** Throws when that can't be done. In any case, even when the power goes, the file holds the old list or the new one. */
  replace(entries: readonly z.infer<Schema>[]): void {
    const text = entries.map(toLine).join("");
    // Waits for the disk, unless there is no old list to lose.
    replaceTextFileAtOnce(this.#path, text, this.#length > 0);
    this.#length = Buffer.byteLength(text);
  }
}

function toLine(entry: unknown): string {
  return `${JSON.stringify(entry)}\n`;
}

function whereThereIsOne<Result>(read: () => Result): Result | undefined {
  try {
    return read();
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== "ENOENT") throw error;
    return undefined;
  }
}

/** What is given back holds until the next call. */
function readEnd(path: string): Buffer {
  const file = openSync(path, "r");
  try {
    const start = Math.max(0, fstatSync(file).size - endOfFile.length);
    return endOfFile.subarray(0, readSync(file, endOfFile, 0, endOfFile.length, start));
  } finally {
    closeSync(file);
  }
}
