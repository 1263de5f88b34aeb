import { LRUCache } from "../../../src/base/lru-cache.ts";
import type { CheckoutDiffCompare, CheckoutDiffFile } from "../../../src/protocol/checkout-records.ts";
import { joinFileChanges } from "../../../src/protocol/join-file-changes.ts";
import { CheckoutActionError } from "./checkout-error.ts";
import { findRef } from "./branches.ts";
import { colorDiff } from "./color-diff.ts";
import { findBase } from "./find-base.ts";
import { asRef, findTree, git, TooMuchOutputError } from "./git.ts";
import { prepareLook } from "./look-with-git.ts";
import { literalPaths, parseDiff, readableDiff, type CheckoutDiff, type ReadFile } from "./parse-diff.ts";
import { readNewFiles } from "./read-new-files.ts";

const largestDiff = 8_000_000;

/** What is not committed yet, or what the branch has that its base lacks. Paths are relative to the folder. */
export async function readDiff(cwd: string, compare: CheckoutDiffCompare): Promise<CheckoutDiff> {
  const { files, ...facts } = await readPlainDiff(cwd, compare);
  return { ...facts, files: await colorDiff(cwd, files) };
}

/** The same without colours, which take their time; with `paths` only what these files and folders hold. */
export async function readPlainDiff(
  cwd: string,
  compare: CheckoutDiffCompare,
  paths: readonly string[] = [],
): Promise<Omit<CheckoutDiff, "files"> & { files: ReadFile[] }> {
  const look = await prepareLook(cwd);
  const readChanges = async (range: string) => {
    const options = [...readableDiff, ...(compare.ignoreWhitespace ? ["--ignore-all-space"] : [])];
    const limits = { mostOutput: largestDiff, env: literalPaths };
    return parseDiff(await look(["diff", ...options, range, "--", ...paths], limits));
  };
  try {
    if (compare.mode === "base") {
      const base = compare.baseRef === undefined ? await findBase(cwd) : await findRef(cwd, compare.baseRef);
      if (!base) throw new CheckoutActionError("NOT_ALLOWED", "There is no main branch to compare with.");
      return { files: await readChanges(`${base}...HEAD`) };
    }
    const tree = await findTree(cwd);
    const [changed, added] = await Promise.all([readChanges(tree), readNewFiles(cwd, look, largestDiff, paths)]);
    return { ...added, files: [...changed, ...added.files.map((file) => ({ file }))] };
  } catch (error) {
    if (error instanceof TooMuchOutputError) return { files: [], diffTooLarge: true };
    throw error;
  }
}

/** They never change, and are asked for a file at a time. */
const latestCommits = new LRUCache<string, Promise<CheckoutDiffFile[]>>(8);

/** What a commit did to one file. */
export async function readCommitDiff(cwd: string, sha: string, path: string): Promise<CheckoutDiffFile | null> {
  const key = `${sha} ${cwd}`;
  const known = latestCommits.get(key);
  const reading = known ?? readCommit(cwd, sha);
  // Another name, such as a branch's, can come to mean another commit.
  if (!known && /^([0-9a-f]{40}|[0-9a-f]{64})$/.test(sha)) {
    latestCommits.set(key, reading);
    reading.catch(() => latestCommits.delete(key));
  }
  return (await reading).find((file) => file.path === path) ?? null;
}

/** All of it, since git can't tell a file's former name when it is asked for that file alone. */
async function readCommit(cwd: string, sha: string): Promise<CheckoutDiffFile[]> {
  const patch = await git(cwd, ["show", "--format=", "--diff-merges=first-parent", ...readableDiff, asRef(sha), "--"]);
  return joinFileChanges(await colorDiff(cwd, parseDiff(patch)));
}
