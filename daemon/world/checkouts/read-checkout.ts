import { dirname } from "node:path";
import { findBase } from "./find-base.ts";
import { git } from "./git.ts";
import { lookWithGit } from "./look-with-git.ts";
import { notInSubmodules } from "./parse-diff.ts";

export interface CheckoutRoots {
  worktreeRoot: string;
  /** The repository's first checkout, which the others hang on. */
  mainRoot: string;
}

/** What lists show of a checkout. */
export interface CheckoutSummary extends CheckoutRoots {
  /** Null while no branch is checked out. */
  branch: string | null;
  remoteUrl: string | null;
  isDirty: boolean;
  /** Lines that are not committed; files that git doesn't know yet are left out. Null while no line differs. */
  diffStat: { additions: number; deletions: number } | null;
  /** The repository's main branch, as a ref. */
  base: string | null;
  /** Against the base. */
  aheadBehind: { ahead: number; behind: number } | null;
  /** The remote branch that this one is pushed to. Without it the two below are null. */
  upstream: string | null;
  aheadOfOrigin: number | null;
  behindOfOrigin: number | null;
}

/** Nothing outside a repository. */
export async function findRoots(cwd: string): Promise<CheckoutRoots | undefined> {
  const roots = ["rev-parse", "--path-format=absolute", "--show-toplevel", "--git-common-dir"];
  const [worktreeRoot, commonFolder] = (await git(cwd, roots).catch(() => "")).split("\n");
  return worktreeRoot && commonFolder ? { worktreeRoot, mainRoot: dirname(commonFolder) } : undefined;
}

/** As it was written: git itself may be led to a mirror. */
export async function findRemoteUrl(cwd: string): Promise<string | null> {
  const url = await git(cwd, ["config", "--get", "remote.origin.url"]).catch(() => "");
  // Clients keep the address, and it may hold a password.
  return url.trim().replace(/^(https?:\/\/)[^/]*@/i, "$1") || null;
}

/** Nothing outside a repository. */
export async function readCheckout(cwd: string): Promise<CheckoutSummary | undefined> {
  const roots = await findRoots(cwd);
  if (!roots) return undefined;
  const [status, remoteUrl, base] = await Promise.all([
    lookWithGit(cwd, ["status", "--porcelain=v2", "--branch", notInSubmodules]),
    findRemoteUrl(cwd),
    findBase(cwd),
  ]);
  const lines = status.trimEnd().split("\n");
  const hasChanges = lines.some((line) => /^[12u] /.test(line));
  const [numstat, aheadBehind] = await Promise.all([
    // There may be no commit yet.
    hasChanges ? lookWithGit(cwd, ["diff", "--numstat", notInSubmodules, "HEAD"]).catch(() => "") : "",
    base === null ? null : compareWith(cwd, base),
  ]);
  const find = (header: string) =>
    lines
      .find((line) => line.startsWith(`# branch.${header} `))
      ?.split(" ")
      .slice(2);
  const [head = "(detached)"] = find("head") ?? [];
  const [ahead, behind] = find("ab")?.map(Number) ?? [];
  const branch = head === "(detached)" ? null : head;
  return {
    ...roots,
    branch,
    remoteUrl,
    isDirty: lines.some((line) => !line.startsWith("#")),
    diffStat: sumLines(numstat),
    base,
    aheadBehind,
    upstream: find("upstream")?.join(" ") ?? null,
    aheadOfOrigin: ahead ?? null,
    behindOfOrigin: behind === undefined ? null : Math.abs(behind),
  };
}

function sumLines(numstat: string): CheckoutSummary["diffStat"] {
  const counts = numstat.split("\n").map((line) =>
    line
      .split("\t")
      .slice(0, 2)
      .map((count) => Number(count) || 0),
  );
  const sum = (column: number) => counts.reduce((total, line) => total + (line[column] ?? 0), 0);
  const [additions, deletions] = [sum(0), sum(1)];
  return additions || deletions ? { additions, deletions } : null;
}

async function compareWith(cwd: string, base: string): Promise<CheckoutSummary["aheadBehind"]> {
  const counts = await git(cwd, ["rev-list", "--left-right", "--count", `${base}...HEAD`]).catch(() => undefined);
  const [behind, ahead] = counts?.split("\t").map(Number) ?? [];
  return behind === undefined || ahead === undefined ? null : { ahead, behind };
}
