import { execFileSync } from "node:child_process";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { compressPages } from "../scripts/compress-pages.ts";

/** Builds a page that has of all this only the libraries, and one word on it, and takes it away after the measurement. */
export async function withLibrariesPage<Result>(measure: (pages: string) => Promise<Result>): Promise<Result> {
  const pages = await mkdtemp(join(tmpdir(), "ruvak-"));
  const options = ["export", "--platform", "web", "--output-dir", pages];
  execFileSync("expo", options, { cwd: join(import.meta.dirname, "libraries-page"), stdio: "ignore" });
  compressPages(pages);
  try {
    return await measure(pages);
  } finally {
    await rm(pages, { recursive: true });
  }
}
