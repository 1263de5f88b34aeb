import { constants, type BigIntStats } from "node:fs";
import { open, stat, type FileHandle } from "node:fs/promises";
import { basename } from "node:path";
import { newId } from "../../../src/base/random.ts";
import type { FilePlace } from "./file-version.ts";
import { fromHome } from "./from-home.ts";
import { findInside } from "./inside.ts";

const lifetime = 60_000;

export interface Download {
  fileName: string;
  size: number;
}

interface Offer extends Download {
  place: string;
  /** Which file lay there: by now a link may have taken its place, or that of a folder above. */
  file: BigIntStats;
  until: number;
}

/** Files that may be fetched without a session: each once, within a minute, by anyone who knows its token. */
export class Downloads {
  readonly #downloads = new Map<string, Offer>();

  async offer({ cwd, path }: FilePlace): Promise<Download & { token: string }> {
    const place = await findInside(...fromHome(cwd, path));
    const file = await stat(place, { bigint: true });
    if (!file.isFile()) throw new Error("Only files can be downloaded.");
    for (const [token, { until }] of this.#downloads) if (until < Date.now()) this.#downloads.delete(token);
    const token = newId();
    const download = { fileName: basename(path), size: Number(file.size) };
    this.#downloads.set(token, { ...download, place, file, until: Date.now() + lifetime });
    return { ...download, token };
  }

  /** Undefined when the token is no longer valid, or the file is gone. The caller closes the file. */
  async take(token: string): Promise<{ file: FileHandle; fileName: string } | undefined> {
    const offer = this.#downloads.get(token);
    this.#downloads.delete(token);
    if (!offer || offer.until < Date.now()) return undefined;
    // Opening a named pipe would otherwise wait until something writes to it.
    const flags = constants.O_RDONLY | (constants.O_NONBLOCK ?? 0);
    const file = await open(offer.place, flags).catch(() => undefined);
    const found = await file?.stat({ bigint: true });
    if (found?.ino === offer.file.ino && found.dev === offer.file.dev)
      return file && { file, fileName: offer.fileName };
    await file?.close();
    return undefined;
  }
}
