import { existsSync, readFileSync } from "node:fs";
import type { z } from "zod";
import { DamagedFileError, setAside } from "./damaged-file.ts";
import { parseSoundParts } from "./parse-sound-parts.ts";
import { replaceTextFile } from "./text-file.ts";

/** The writes of all records that are under way. */
const underWay = new Set<Promise<void>>();

/** For the daemon's end: resolves when the disk has every record as it was told last. */
export async function whenRecordsRest(): Promise<void> {
  while (underWay.size > 0) await Promise.all(underWay);
}

/** A record that outlives the daemon, in a file that only its owner can read. */
export class JsonFile<Schema extends z.ZodType> {
  readonly #path: string;
  readonly #schema: Schema;
  #writing = Promise.resolve();
  /** What waits for the write that is under way, and the promise that it will be written. */
  #next: string | undefined;
  #nextWritten = Promise.resolve();
  #isClosed = false;

  constructor(path: string, schema: Schema) {
    this.#path = path;
    this.#schema = schema;
  }

  /** Nothing when there is no file yet. Throws when there is one that can't be read, rather than start anew over it. */
  read(): Promise<z.infer<Schema> | undefined> {
    return this.#read((value) => this.#schema.parse(value));
  }

  async #read(parse: (value: unknown) => z.infer<Schema>): Promise<z.infer<Schema> | undefined> {
    // At once: a start reads thousands, and handing each to another thread would take several times as long.
    if (!existsSync(this.#path)) return undefined;
    const text = readFileSync(this.#path, "utf8");
    try {
      return parse(JSON.parse(text));
    } catch (error) {
      throw new DamagedFileError(this.#path, error);
    }
  }

  /**
   * For what people may edit by hand, or can't do without: whatever is wrong in it costs itself alone, and a copy of the
   * file is set aside. Throws when there is nothing to make out in it.
   */
  async readSoundParts(): Promise<z.infer<Schema> | undefined> {
    let damage: DamagedFileError | undefined;
    const value = await this.#read((written) => {
      const { success, data, error } = this.#schema.safeParse(written);
      if (success) return data;
      damage = new DamagedFileError(this.#path, error);
      return parseSoundParts(this.#schema, written);
    });
    if (!damage || value === undefined) return value;
    setAside(damage, true);
    await this.write(value); // Else every start would set another copy aside.
    return value;
  }

  /** Throws when `readSoundParts` would, and changes nothing. */
  async check(): Promise<void> {
    await this.#read((written) => parseSoundParts(this.#schema, written));
  }

  /** For what the daemon can do without: a damaged file is set aside, and nothing is read. */
  async readIfSound(): Promise<z.infer<Schema> | undefined> {
    try {
      return await this.read();
    } catch (error) {
      if (!(error instanceof DamagedFileError)) throw error;
      setAside(error);
      return undefined;
    }
  }

  /** Resolves when this record or a newer one is on the disk. A crash leaves the old record or the new one. */
  write(value: z.infer<Schema>): Promise<void> {
    if (this.#isClosed) return this.#writing;
    const isFirst = this.#next === undefined;
    this.#next = `${JSON.stringify(value, null, 2)}\n`;
    if (!isFirst) return this.#nextWritten;
    const written = this.#writing.then(() => {
      const text = this.#next!;
      this.#next = undefined;
      return replaceTextFile(this.#path, text);
    });
    const writing = written.catch(() => {});
    this.#writing = writing;
    underWay.add(writing);
    void writing.then(() => underWay.delete(writing));
    this.#nextWritten = written.catch((error: unknown) => {
      if (this.#next === undefined) throw error;
      return this.#nextWritten; // That of a newer record, which holds the same and more.
    });
    return this.#nextWritten;
  }

  /** Resolves when no write is under way. */
  get written(): Promise<void> {
    return this.#writing;
  }

  /**
   * For what can be found out anew: resolves when the disk has what was written until now, and leaves out what comes
   * later. The next daemon may have the file by then.
   */
  close(): Promise<void> {
    this.#isClosed = true;
    return this.#writing;
  }
}
