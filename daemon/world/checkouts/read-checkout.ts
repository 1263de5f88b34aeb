import { existsSync } from "node:fs";
import { basename, dirname, join, resolve } from "node:path";
import { z } from "zod";
import { toErrorMessage } from "../../../src/base/error-message.ts";
import type { CheckoutDiffFile } from "../../../src/protocol/checkout-records.ts";
import { findMainBranch, findStart, shortenRef, usualNames } from "./find-base.ts";
import { git, NoGitError, readSettings, type Setting } from "./git.ts";
import { prepareLook, type Look } from "./look-with-git.ts";
import { notInSubmodules } from "./parse-diff.ts";
import { readNewFiles } from "./read-new-files.ts";
import { withForgesName } from "./ssh-names.ts";
import { expandShortcut } from "./url-shortcuts.ts";

/** What lists show of a checkout. */
export const CheckoutSummarySchema = z.object({
  worktreeRoot: z.string(),
  /** The repository's first checkout, which the others hang on. */
  mainRoot: z.string(),
  /** What is checked out. When it is replaced, by other words or on another base, all else here may stay the same. */
  commit: z.string().nullable(),
  /** Null while no branch is checked out. */
  branch: z.string().nullable(),
  remoteUrl: z.string().nullable(),
  isDirty: z.boolean(),
  /** Lines that are not committed, with those of new files. Null while no line differs. */
  diffStat: z.object({ additions: z.number(), deletions: z.number() }).nullable(),
  /** The branch that this one returns to, as people call it: mostly the repository's main one. */
  base: z.string().nullable(),
  /** The repository's main branch, where this one returns to another. */
  main: z.string().nullable().default(null),
  /** Against the base. */
  aheadBehind: z.object({ ahead: z.number(), behind: z.number() }).nullable(),
  /** The whole ref of the branch that this one is pushed to. Without it the two below are null. */
  upstream: z.string().nullable(),
  /** What a pull takes from the remote, by the remote's name for it. It need not be a branch: "refs/pull/12/head". */
  followed: z.string().nullable().default(null),
  aheadOfOrigin: z.number().nullable(),
  /** Commits that are only here: without a remote branch to compare with, those that no remote has. Null without a remote. */
  unpushed: z.number().nullable(),
  behindOfOrigin: z.number().nullable(),
});
export type CheckoutSummary = z.infer<typeof CheckoutSummarySchema>;
export type CheckoutRoots = Pick<CheckoutSummary, "worktreeRoot" | "mainRoot">;

/** Nothing outside a repository. */
export async function findRoots(cwd: string): Promise<CheckoutRoots | undefined> {
  const roots = ["rev-parse", "--path-format=absolute", "--show-toplevel", "--git-common-dir", "--git-dir"];
  const [worktreeRoot, shared, own] = (await git(cwd, roots).catch(() => "")).split("\n");
  if (!worktreeRoot || !shared) return undefined;
  if (basename(shared) === ".git") return { worktreeRoot, mainRoot: dirname(shared) };
  return { worktreeRoot, mainRoot: own === shared ? worktreeRoot : await findDistantRoot(shared) };
}

/** For a worktree whose repository lies elsewhere than in its first checkout, as that of a submodule does, or has none. */
async function findDistantRoot(repository: string): Promise<string> {
  const checkout = (await git(repository, ["config", "core.worktree"]).catch(() => "")).trim();
  if (checkout) return resolve(repository, checkout);
  // Some keep a folder of worktrees, with a file in it that leads to the repository.
  const parent = dirname(repository);
  const shared = await git(parent, ["rev-parse", "--path-format=absolute", "--git-common-dir"]).catch(() => "");
  return shared.trimEnd() === repository ? parent : repository;
}

/** Why git can't say what is in a folder: there is no git or no folder, or the repository is broken or somebody else's. */
export async function findRefusal(cwd: string): Promise<string | undefined> {
  const failure = await git(cwd, ["rev-parse", "--git-dir"]).then(
    () => undefined,
    (error: unknown) => error,
  );
  return failure instanceof NoGitError || (failure && !isPlainFolder(cwd)) ? toErrorMessage(failure) : undefined;
}

/** Whether there is no repository for git to find, sound or not, in a folder and all those around it. */
export function isPlainFolder(path: string): boolean {
  if (!existsSync(path) || existsSync(join(path, ".git"))) return false;
  return path === dirname(path) || isPlainFolder(dirname(path));
}

/** As it was written, but for shortcuts: git itself may be led to a mirror. */
export async function findRemoteUrl(cwd: string): Promise<string | null> {
  return toRemoteUrl(await readSettings(cwd).catch(() => []));
}

async function toRemoteUrl(settings: readonly Setting[]): Promise<string | null> {
  const written = settings.findLast(({ name }) => name === "remote.origin.url")?.value ?? "";
  const url = expandShortcut(written.trim(), settings);
  // Clients keep the address, and it may hold a password.
  return (await withForgesName(url.replace(/^(https?:\/\/)[^/]*@/i, "$1"))) || null;
}

/** Nothing outside a repository. */
export async function readCheckout(cwd: string): Promise<CheckoutSummary | undefined> {
  const roots = await findRoots(cwd);
  if (!roots) return undefined;
  const settings = await readSettings(cwd);
  const look = await prepareLook(cwd, settings);
  const remoteUrl = await toRemoteUrl(settings);
  const start = await findStart(cwd, settings);
  const [status, base, main] = await Promise.all([
    look(["status", "--porcelain=v2", "--branch", notInSubmodules]),
    findMainBranch(cwd, start),
    start === undefined ? null : findMainBranch(cwd),
  ]);
  const lines = status.trimEnd().split("\n");
  const hasChanges = lines.some((line) => /^[12u] /.test(line));
  const find = (header: string) =>
    lines
      .find((line) => line.startsWith(`# branch.${header} `))
      ?.split(" ")
      .slice(2);
  const [ahead, behind] = find("ab")?.map(Number) ?? [];
  const upstream = find("upstream")?.join(" ");
  const [head = "(detached)"] = find("head") ?? [];
  const branch = head === "(detached)" ? null : head;
  const [numstat, newFiles, unpushed, aheadBehind, upstreamRef] = await Promise.all([
    // There may be no commit yet.
    hasChanges ? look(["diff", "--numstat", notInSubmodules, "HEAD"]).catch(() => "") : "",
    lines.some((line) => line.startsWith("? ")) ? readNewFiles(cwd, look, mostNewText) : { files: [] },
    ahead ?? (remoteUrl === null ? null : countUnpushed(cwd)),
    base === null ? null : compareWith(cwd, base),
    upstream === undefined ? null : findUpstreamRef(look, settings, { branch, name: upstream }),
  ]);
  return {
    ...roots,
    commit: find("oid")?.[0] ?? null,
    branch,
    remoteUrl,
    isDirty: hasChanges || newFiles.files.length > 0 || "diffTooLarge" in newFiles,
    diffStat: sumLines(numstat, newFiles.files),
    base: base && shortenRef(base),
    main: main && shortenRef(main),
    aheadBehind,
    upstream: upstreamRef,
    followed: settings.findLast(({ name }) => name === `branch.${branch}.merge`)?.value ?? null,
    aheadOfOrigin: ahead ?? null,
    unpushed,
    behindOfOrigin: behind === undefined ? null : Math.abs(behind),
  };
}

/**
 * Whether a checkout can look different after this ref has changed. Of a repository with many worktrees, each commit
 * would have all of them looked at again.
 */
export function isNewsFor({ branch, base, main, upstream }: CheckoutSummary, ref: string): boolean {
  const [, place, name = ""] = /^refs\/(heads|remotes\/[^/]+)\/(.+)$/.exec(ref) ?? [];
  // Without an upstream, what all remote branches have counts as pushed. A base that was gone can come back.
  if (!place || (place !== "heads" && !upstream) || (main && main === base)) return true;
  const known = [branch, base, main, "HEAD", ...usualNames];
  return ref === upstream || known.some((each) => each === name || each === `origin/${name}`);
}

/** A branch can follow another local one, which its short name does not say. A remote one may be gone by now. */
async function findUpstreamRef(
  look: Look,
  settings: readonly Setting[],
  { branch, name }: { branch: string | null; name: string },
): Promise<string> {
  const remote = settings.findLast((setting) => setting.name === `branch.${branch}.remote`)?.value;
  if (remote && name.startsWith(`${remote}/`)) return `refs/remotes/${name}`;
  const ref = await look(["rev-parse", "--symbolic-full-name", "@{upstream}"]).catch(() => "");
  return ref.trim() || `refs/remotes/${name}`;
}

/** In bytes, of all new files together. The lines of what is beyond that are not counted. */
const mostNewText = 1_000_000;

async function countUnpushed(cwd: string): Promise<number | null> {
  const count = await git(cwd, ["rev-list", "--count", "HEAD", "--not", "--remotes"]).catch(() => ""); // No commit yet.
  return count ? Number(count) : null;
}

function sumLines(numstat: string, newFiles: readonly CheckoutDiffFile[]): CheckoutSummary["diffStat"] {
  const counts = numstat.split("\n").map((line) =>
    line
      .split("\t")
      .slice(0, 2)
      .map((count) => Number(count) || 0),
  );
  const sum = (column: number) => counts.reduce((total, line) => total + (line[column] ?? 0), 0);
  const additions = newFiles.reduce((total, file) => total + file.additions, sum(0));
  const deletions = sum(1);
  return additions || deletions ? { additions, deletions } : null;
}

async function compareWith(cwd: string, base: string): Promise<CheckoutSummary["aheadBehind"]> {
  const counts = await git(cwd, ["rev-list", "--left-right", "--count", "--end-of-options", `${base}...HEAD`]).catch(
    () => undefined,
  );
  const [behind, ahead] = counts?.split("\t").map(Number) ?? [];
  return behind === undefined || ahead === undefined ? null : { ahead, behind };
}
