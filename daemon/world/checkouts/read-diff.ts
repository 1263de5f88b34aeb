import type { CheckoutDiffCompare, CheckoutDiffFile } from "../../../src/protocol/checkout-records.ts";
import { CheckoutActionError } from "./checkout-error.ts";
import { findRef } from "./branches.ts";
import { findBase } from "./find-base.ts";
import { asRef, findHead, git, TooMuchOutputError } from "./git.ts";
import { lookWithGit } from "./look-with-git.ts";
import { parseDiff, readableDiff, type CheckoutDiff } from "./parse-diff.ts";
import { readNewFiles } from "./read-new-files.ts";

const largestDiff = 8_000_000;

/** What is not committed yet, or what the branch has that its base lacks. Paths are relative to the folder. */
export async function readDiff(cwd: string, compare: CheckoutDiffCompare): Promise<CheckoutDiff> {
  const readChanges = async (...range: string[]) => {
    const options = [...readableDiff, ...(compare.ignoreWhitespace ? ["--ignore-all-space"] : [])];
    return parseDiff(await lookWithGit(cwd, ["diff", ...options, ...range, "--"], { mostOutput: largestDiff }));
  };
  try {
    if (compare.mode === "base") {
      const base = compare.baseRef === undefined ? await findBase(cwd) : await findRef(cwd, compare.baseRef);
      if (!base) throw new CheckoutActionError("NOT_ALLOWED", "There is no main branch to compare with.");
      return { files: await readChanges(`${base}...HEAD`) };
    }
    // Before the first commit, everything is new.
    const head = (await findHead(cwd)) ?? (await git(cwd, ["hash-object", "-t", "tree", "/dev/null"])).trim();
    const [changed, added] = await Promise.all([readChanges(head), readNewFiles(cwd, largestDiff)]);
    return { ...added, files: [...changed, ...added.files] };
  } catch (error) {
    if (error instanceof TooMuchOutputError) return { files: [], diffTooLarge: true };
    throw error;
  }
}

/** What a commit did to one file. */
export async function readCommitDiff(cwd: string, sha: string, path: string): Promise<CheckoutDiffFile | null> {
  // All of it, since git can't tell a file's former name when it is asked for that file alone.
  const patch = await git(cwd, ["show", "--format=", "--diff-merges=first-parent", ...readableDiff, asRef(sha), "--"]);
  return parseDiff(patch).find((file) => file.path === path) ?? null;
}
