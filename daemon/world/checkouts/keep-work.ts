import { existsSync } from "node:fs";
import { mkdtemp, readdir, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { git as runGit, type GitOptions } from "./git.ts";
import { prepareLook } from "./look-with-git.ts";
import { saveKeptStash } from "./stashes.ts";

// What is not committed in a worktree, kept in its repository while the folder is gone. It is no ordinary stash, since
// all worktrees share those.

/** Nobody has pressed anything, so no hook of the branch may run. One that fails would also have all of this fail. */
const git = (cwd: string, args: readonly string[], options?: GitOptions) =>
  runGit(cwd, args, { ...options, withoutHooks: true });

const folderOf = (name: string) => `refs/ruvak/kept/${encodeURIComponent(name)}`;
const person = { NAME: "Ruvak", EMAIL: "ruvak@localhost" };
const env = Object.fromEntries(
  Object.entries(person).flatMap(([key, value]) => [
    [`GIT_AUTHOR_${key}`, value],
    [`GIT_COMMITTER_${key}`, value],
  ]),
);

/**
 * Gives the branch that is checked out. Throws where the folder holds something that would be lost with it. Files that git
 * is to ignore don't count.
 */
export async function keepWork(cwd: string, name: string): Promise<string> {
  await forgetWork(cwd, name);
  const [branch, others] = await Promise.all([
    git(cwd, ["branch", "--show-current"]),
    git(cwd, ["ls-files", "--others", "--exclude-standard", "-z"]),
  ]);
  if (!branch.trim()) throw new Error("Its commits are on no branch.");
  const newFiles = others.split("\0").filter(Boolean);
  if (newFiles.some((path) => path.endsWith("/")) || (await haveSubmodulesWork(cwd))) {
    throw new Error("There is another repository in it.");
  }
  await git(cwd, ["update-ref", `${folderOf(name)}/head`, "HEAD"]); // People tidy their branches up.
  const changes = (await git(cwd, ["stash", "create"], { env })).trim();
  if (changes) await git(cwd, ["update-ref", `${folderOf(name)}/changes`, changes]);
  if (newFiles.length > 0) {
    await git(cwd, ["update-ref", `${folderOf(name)}/new-files`, await commitFiles(cwd, newFiles)]);
  }
  return branch.trim();
}

/** Makes the worktree's branch anew where it has been deleted since. */
export async function bringBackBranch(root: string, name: string, branch: string): Promise<void> {
  const isThere = await git(root, ["rev-parse", "--verify", "--quiet", `refs/heads/${branch}`]).catch(() => "");
  if (isThere) return;
  const refs = await listKept(root, name);
  const head = refs.find((ref) => ref.endsWith("/head"));
  // Older versions kept only the changes, which begin where the branch ended.
  const changes = refs.find((ref) => ref.endsWith("/changes"));
  const end = head ?? (changes && `${changes}^1`);
  if (!end) throw new Error(`Its branch ${branch} has been deleted.`);
  await git(root, ["branch", "--no-track", branch, end]);
}

/** The repositories of a worktree's submodules go with it. */
async function haveSubmodulesWork(cwd: string): Promise<boolean> {
  const entries = (await git(cwd, ["ls-files", "--stage", "-z"])).split("\0");
  for (const entry of entries) {
    const [, commit = "", path = ""] = /^160000 (\w+) \d\t([^]+)$/.exec(entry) ?? [];
    if (path && (await hasSubmoduleWork(join(cwd, path), commit))) return true;
  }
  return false;
}

/**
 * Whether a submodule's folder holds work that would be lost with it. It does not if it is empty, or has only the
 * commit that the worktree names and what its remote has.
 */
async function hasSubmoduleWork(folder: string, commit: string): Promise<boolean> {
  const names = existsSync(folder) ? await readdir(folder) : [];
  if (names.length === 0) return false;
  if (!names.includes(".git")) return true;
  const look = await prepareLook(folder);
  const [head, changes, commits] = await Promise.all([
    look(["rev-parse", "HEAD"]),
    look(["status", "--porcelain"]),
    look(["rev-list", "--max-count=1", "HEAD", "--all", "--not", "--remotes"]),
  ]);
  return head.trim() !== commit || changes !== "" || commits !== "" || haveSubmodulesWork(folder);
}

/** Without a trace on any branch or in the index. */
async function commitFiles(cwd: string, paths: readonly string[]): Promise<string> {
  return commitTree(cwd, await writeTree(cwd, ["--add", "--stdin"], paths), []);
}

async function commitTree(cwd: string, tree: string, parents: readonly string[]): Promise<string> {
  const from = parents.flatMap((parent) => ["-p", parent]);
  return (await git(cwd, ["commit-tree", "-m", "New files", ...from, tree], { env })).trim();
}

/** Of the base, if there is any, and the entries, which are for git's update-index. */
async function writeTree(
  cwd: string,
  how: readonly string[],
  entries: readonly string[],
  base?: string,
): Promise<string> {
  const folder = await mkdtemp(join(tmpdir(), "ruvak-index-"));
  const options = { env: { GIT_INDEX_FILE: join(folder, "index") } };
  try {
    if (base) await git(cwd, ["read-tree", base], options);
    await git(cwd, ["update-index", "-z", ...how], {
      ...options,
      input: entries.map((entry) => `${entry}\0`).join(""),
    });
    return (await git(cwd, ["write-tree"], options)).trim();
  } finally {
    await rm(folder, { recursive: true });
  }
}

/**
 * Puts it back into the worktree, also when that was begun before and cut off. Where the branch or the folder has gone
 * on and both don't go together, the changes wait among the stashes. Only what is back is forgotten.
 */
export async function bringBackWork(cwd: string, name: string): Promise<void> {
  const refs = await listKept(cwd, name);
  const [changes, newFiles] = ["changes", "new-files"].map((kind) => refs.find((ref) => ref.endsWith(`/${kind}`)));
  if (changes && !(await applyChanges(cwd, changes))) {
    await saveKeptStash(cwd, changes, (await git(cwd, ["branch", "--show-current"])).trim());
  }
  if (newFiles) await restoreMissing(cwd, newFiles);
  await forgetWork(cwd, name);
}

/** False: they are not there, and the folder is as it was. */
async function applyChanges(cwd: string, changes: string): Promise<boolean> {
  const present = (await git(cwd, ["stash", "create"], { env })).trim();
  if (present) {
    const [here, kept] = await Promise.all([present, changes].map((ref) => git(cwd, ["rev-parse", `${ref}^{tree}`])));
    return here === kept;
  }
  try {
    await git(cwd, ["stash", "apply", "--quiet", "--index", changes]);
    return true;
  } catch {
    await git(cwd, ["reset", "--quiet", "--hard"]); // There was nothing else in it.
    return false;
  }
}

/** A file that is there already may be newer. Where it differs, the kept one waits among the stashes. */
async function restoreMissing(cwd: string, commit: string): Promise<void> {
  const entries = (await git(cwd, ["ls-tree", "-r", "-z", commit])).split("\0").filter(Boolean);
  const isThere = (entry: string) => existsSync(join(cwd, pathOf(entry)));
  await stashReplaced(cwd, entries.filter(isThere));
  const missing = entries.filter((entry) => !isThere(entry)).map(pathOf);
  if (missing.length === 0) return;
  const restore = ["restore", "--worktree", `--source=${commit}`, "--pathspec-from-file=-", "--pathspec-file-nul"];
  await git(cwd, restore, {
    env: { GIT_LITERAL_PATHSPECS: "1" },
    input: missing.join("\0"),
  });
}

/** Each entry is a line of git's about a file: its mode, kind and hash, and after a tab its path. */
const pathOf = (entry: string) => entry.slice(entry.indexOf("\t") + 1);

/** Lists a stash of those files whose like in the folder holds something else by now. */
async function stashReplaced(cwd: string, entries: readonly string[]): Promise<void> {
  const paths = entries.map((entry) => `${pathOf(entry)}\n`).join("");
  const present = (await git(cwd, ["hash-object", "--stdin-paths"], { input: paths }).catch(() => "")).split("\n");
  const replaced = entries.filter((entry, index) => !entry.includes(` ${present[index] || "?"}\t`));
  if (replaced.length === 0) return;
  const tree = await writeTree(cwd, ["--index-info"], replaced, "HEAD");
  // Git knows a stash by its parents: where it was made, and what was staged.
  const stash = await commitTree(cwd, tree, ["HEAD", await commitTree(cwd, "HEAD^{tree}", ["HEAD"])]);
  await saveKeptStash(cwd, stash, (await git(cwd, ["branch", "--show-current"])).trim());
}

async function forgetWork(cwd: string, name: string): Promise<void> {
  for (const ref of await listKept(cwd, name)) await git(cwd, ["update-ref", "-d", ref]);
}

async function listKept(cwd: string, name: string): Promise<string[]> {
  return (await git(cwd, ["for-each-ref", "--format=%(refname)", folderOf(name)])).split("\n").filter(Boolean);
}
