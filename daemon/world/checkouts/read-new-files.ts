import { lstat, readFile, readlink } from "node:fs/promises";
import { join } from "node:path";
import type { CheckoutDiffFile } from "../../../src/protocol/checkout-records.ts";
import { isBinary } from "../files/is-binary.ts";
import { git } from "./git.ts";
import { describeNewFile, longestFileDiff } from "./parse-diff.ts";
import type { CheckoutDiff } from "./read-diff.ts";

/** What a file counts for at least, so that very many small ones come to an end too. In bytes. */
const smallest = 4000;

/** The files that git doesn't know yet, up to so many bytes together. */
export async function readNewFiles(cwd: string, most: number): Promise<CheckoutDiff> {
  const listed = await git(cwd, ["ls-files", "--others", "--exclude-standard", "-z"]);
  const files: CheckoutDiffFile[] = [];
  let size = 0;
  for (const path of listed.split("\0")) {
    const content = path && !path.endsWith("/") ? await readContent(join(cwd, path)).catch(() => undefined) : undefined;
    if (content === undefined) continue; // A repository of its own, or gone by now.
    const isText = typeof content === "string";
    size += Math.max(smallest, isText ? content.length : 0);
    if (size > most) return { files, diffTooLarge: true };
    files.push({ ...describeNewFile(path, isText ? content : ""), ...(isText ? {} : content) });
  }
  return { files };
}

/** Its text, or why it isn't shown. */
async function readContent(path: string): Promise<string | Pick<CheckoutDiffFile, "status">> {
  const found = await lstat(path);
  if (found.isSymbolicLink()) return readlink(path);
  if (found.size > longestFileDiff) return { status: "too_large" };
  const bytes = await readFile(path);
  return isBinary(bytes) ? { status: "binary" } : bytes.toString();
}
