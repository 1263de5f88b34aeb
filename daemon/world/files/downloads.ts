import { stat } from "node:fs/promises";
import { basename } from "node:path";
import { newId } from "../../../src/base/random.ts";
import type { FilePlace } from "./file-version.ts";
import { findInside } from "./inside.ts";

const lifetime = 60_000;

export interface Download {
  place: string;
  fileName: string;
  size: number;
}

/** Files that may be fetched without a session: each once, within a minute, by who knows its token. */
export class Downloads {
  readonly #downloads = new Map<string, Download & { until: number }>();

  async offer({ cwd, path }: FilePlace): Promise<Download & { token: string }> {
    const place = await findInside(cwd, path);
    const found = await stat(place);
    if (!found.isFile()) throw new Error("Only files can be downloaded.");
    for (const [token, { until }] of this.#downloads) if (until < Date.now()) this.#downloads.delete(token);
    const token = newId();
    const download = { place, fileName: basename(path), size: found.size };
    this.#downloads.set(token, { ...download, until: Date.now() + lifetime });
    return { ...download, token };
  }

  take(token: string): Download | undefined {
    const download = this.#downloads.get(token);
    this.#downloads.delete(token);
    return download && download.until >= Date.now() ? download : undefined;
  }
}
