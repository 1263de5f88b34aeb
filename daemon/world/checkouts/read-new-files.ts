import { createHash } from "node:crypto";
import { lstat, readlink } from "node:fs/promises";
import { join } from "node:path";
import type { CheckoutDiffFile } from "../../../src/protocol/checkout-records.ts";
import { isBinary } from "../files/is-binary.ts";
import { readRealFile } from "../files/real-file.ts";
import type { Look } from "./look-with-git.ts";
import { describeNewFile, literalPaths, longestFileDiff, type CheckoutDiff } from "./parse-diff.ts";

/** What a file counts for at least, so that very many small ones come to an end too. In bytes. */
const smallest = 4000;

/**
 * The files that git doesn't know yet, up to so many bytes together; with `paths` only what these files and folders hold.
 */
export async function readNewFiles(
  cwd: string,
  look: Look,
  most: number,
  paths: readonly string[] = [],
): Promise<CheckoutDiff> {
  const others = ["ls-files", "--others", "--exclude-standard", "-z", "--", ...paths];
  const listed = await look(others, { env: literalPaths });
  const files: CheckoutDiffFile[] = [];
  let size = 0;
  for (const path of listed.split("\0")) {
    if (!path || path.endsWith("/")) continue; // A repository of its own.
    const found = await readContent(join(cwd, path)).catch(() => undefined);
    if (!found) continue; // It is gone by now.
    const { text = "", ...facts } = found;
    size += Math.max(smallest, text.length);
    if (size > most) return { files, diffTooLarge: true };
    files.push({ ...describeNewFile(path, text), ...facts });
  }
  return { files };
}

async function readContent(path: string): Promise<Pick<CheckoutDiffFile, "status" | "contentId"> & { text?: string }> {
  const found = await lstat(path);
  // To read it would take too long.
  if (found.size > longestFileDiff) return { status: "too_large", contentId: `${found.size} ${found.mtimeMs}` };
  const bytes = found.isSymbolicLink() ? await readlink(path, "buffer") : await readRealFile(path, longestFileDiff);
  // As git names it: it stays the same when somebody stages the file.
  const contentId = createHash("sha1").update(`blob ${bytes.length}\0`).update(bytes).digest("hex");
  return isBinary(bytes) ? { status: "binary", contentId } : { status: "ok", contentId, text: bytes.toString() };
}
