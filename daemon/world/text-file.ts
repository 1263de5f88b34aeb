import { mkdirSync, renameSync, writeFileSync } from "node:fs";
import { mkdir, rename, writeFile } from "node:fs/promises";
import { dirname } from "node:path";
import { readRealFile } from "./files/real-file.ts";

/** Null when there is no such file. Fails for one of more than `most` bytes, and for what only looks like a file. */
export async function readTextFile(path: string, most?: number): Promise<string | null> {
  try {
    return (await readRealFile(path, most)).toString();
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== "ENOENT") throw error;
    return null;
  }
}

/** A crash leaves the old text or the new one, and so does a power cut. Only the owner can read the file. */
export async function replaceTextFile(path: string, text: string): Promise<void> {
  await mkdir(dirname(path), { recursive: true });
  await writeFile(`${path}.new`, text, { mode: 0o600, flush: true });
  await rename(`${path}.new`, path);
}

/** The same, done when the call comes back. Only with `flush`, which takes longer, does it outlive a power cut. */
export function replaceTextFileAtOnce(path: string, text: string, flush = false): void {
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(`${path}.new`, text, { mode: 0o600, flush });
  renameSync(`${path}.new`, path);
}
