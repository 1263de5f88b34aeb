import { existsSync } from "node:fs";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { git } from "./git.ts";
import { saveKeptStash } from "./stashes.ts";

// What is not committed in a worktree, kept in its repository while the folder is gone. It is no ordinary stash, since
// all worktrees share those.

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
  const [branch, known, others] = await Promise.all([
    git(cwd, ["branch", "--show-current"]),
    git(cwd, ["ls-files", "--stage"]),
    git(cwd, ["ls-files", "--others", "--exclude-standard", "-z"]),
  ]);
  if (!branch.trim()) throw new Error("Its commits are on no branch.");
  const newFiles = others.split("\0").filter(Boolean);
  if (/^160000 /m.test(known) || newFiles.some((path) => path.endsWith("/"))) {
    throw new Error("There is another repository in it.");
  }
  const changes = (await git(cwd, ["stash", "create"], { env })).trim();
  if (changes) await git(cwd, ["update-ref", `${folderOf(name)}/changes`, changes]);
  if (newFiles.length > 0) {
    await git(cwd, ["update-ref", `${folderOf(name)}/new-files`, await commitFiles(cwd, newFiles)]);
  }
  return branch.trim();
}

/** Without a trace on any branch or in the index. */
async function commitFiles(cwd: string, paths: readonly string[]): Promise<string> {
  const folder = await mkdtemp(join(tmpdir(), "ruvak-index-"));
  const options = { env: { ...env, GIT_INDEX_FILE: join(folder, "index") } };
  try {
    await git(cwd, ["update-index", "--add", "-z", "--stdin"], { ...options, input: paths.join("\0") });
    const tree = (await git(cwd, ["write-tree"], options)).trim();
    return (await git(cwd, ["commit-tree", "-m", "New files", tree], options)).trim();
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

/** A file that is there already may be newer. */
async function restoreMissing(cwd: string, commit: string): Promise<void> {
  const paths = (await git(cwd, ["ls-tree", "-r", "-z", "--name-only", commit])).split("\0").filter(Boolean);
  const missing = paths.filter((path) => !existsSync(join(cwd, path)));
  if (missing.length === 0) return;
  await git(cwd, ["restore", "--worktree", `--source=${commit}`, "--pathspec-from-file=-", "--pathspec-file-nul"], {
    env: { GIT_LITERAL_PATHSPECS: "1" },
    input: missing.join("\0"),
  });
}

async function forgetWork(cwd: string, name: string): Promise<void> {
  for (const ref of await listKept(cwd, name)) await git(cwd, ["update-ref", "-d", ref]);
}

async function listKept(cwd: string, name: string): Promise<string[]> {
  return (await git(cwd, ["for-each-ref", "--format=%(refname)", folderOf(name)])).split("\n").filter(Boolean);
}
