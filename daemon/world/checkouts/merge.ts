import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { findCheckoutOf, findRef, requireBranch, requireClean, requireCurrent } from "./branches.ts";
import { CheckoutActionError } from "./checkout-error.ts";
import { findBase, shortenRef } from "./find-base.ts";
import { asRef, git, type GitOptions } from "./git.ts";
import { isBlockedFolder } from "./strangers-folders.ts";

export interface MergeOptions {
  /** What is brought up to date, or into its base. */
  branch: string | null;
  /** The other branch; the main one when left out. */
  baseRef?: string;
  strategy?: "merge" | "squash";
  requireCleanTarget?: boolean;
}

/** Brings the base's news into the branch that is checked out. */
export async function mergeFromBase(cwd: string, { branch, baseRef, requireCleanTarget }: MergeOptions): Promise<void> {
  if (requireCleanTarget) await requireClean(cwd);
  // Where the remote can't be reached, what is known of it is merged.
  await git(cwd, ["fetch", "--quiet"]).catch(() => {});
  await requireCurrent(cwd, branch); // The remote can have taken seconds.
  await merge(cwd, baseRef ?? (await requireBase(cwd)));
}

/** Brings the branch into its base, wherever that is checked out. */
export async function mergeIntoBase(cwd: string, options: MergeOptions): Promise<void> {
  const branch = requireBranch(options.branch);
  const base = (options.baseRef ?? (await requireBase(cwd))).replace(/^(refs\/heads\/|(refs\/remotes\/)?origin\/)/, "");
  if (branch === base) throw new CheckoutActionError("NOT_ALLOWED", `${base} can't be merged into itself.`);
  await withCheckoutOf(cwd, asRef(base), async (target) => {
    if (options.requireCleanTarget) await requireClean(target, base);
    // Its hooks would come along with a stranger's code, and run there.
    await merge(target, branch, { strategy: options.strategy, withoutHooks: isBlockedFolder(cwd) });
  });
}

async function requireBase(cwd: string): Promise<string> {
  const base = await findBase(cwd);
  if (!base) throw new CheckoutActionError("NOT_ALLOWED", "There is no main branch to merge with.");
  return shortenRef(base);
}

/** Where there are conflicts, or the commit is refused, nothing is changed. */
export async function merge(
  cwd: string,
  branch: string,
  { strategy, withoutHooks }: Pick<MergeOptions, "strategy"> & Pick<GitOptions, "withoutHooks"> = {},
): Promise<void> {
  // Else solving them, or whatever else is staged, would be undone below.
  if ((await listConflicts(cwd)).length > 0) {
    throw new CheckoutActionError("NOT_ALLOWED", "There are conflicts that have to be solved first.");
  }
  if (await isMerging(cwd)) {
    throw new CheckoutActionError("NOT_ALLOWED", "Another merge has begun there. Commit it first.");
  }
  const isSquash = strategy === "squash";
  if (isSquash && (await hasStaged(cwd))) {
    throw new CheckoutActionError(
      "NOT_ALLOWED",
      "There are staged changes, which would come along. Commit them first.",
    );
  }
  const undo = () => git(cwd, ["reset", "--quiet", "--merge"], { withoutHooks });
  try {
    const how = isSquash ? "--squash" : "--no-edit";
    await git(cwd, ["merge", "--quiet", how, await findClearName(cwd, branch)], { withoutHooks });
  } catch (error) {
    const conflicts = await listConflicts(cwd);
    // Git also stops half-way when a hook says no, or the key for the signature is locked.
    if (conflicts.length > 0 || (await isMerging(cwd))) await undo();
    if (conflicts.length === 0) throw error;
    const files = conflicts.join(", ");
    throw new CheckoutActionError(
      "MERGE_CONFLICT",
      `Both branches have changed ${files}, so nothing was merged. You can ask an agent to do it.`,
    );
  }
  // All of it may be there already.
  if (!isSquash || !(await hasStaged(cwd))) return;
  await git(cwd, ["commit", "--quiet", "--message", `Merge ${branch}`], { withoutHooks }).catch(
    async (error: unknown) => {
      await undo();
      throw error;
    },
  );
}

/** By the mere name of a branch git would merge a tag that is called the same. The shorter name is for the message. */
async function findClearName(cwd: string, branch: string): Promise<string> {
  const ref = await findRef(cwd, branch);
  const name = (await git(cwd, ["rev-parse", "--abbrev-ref", ref])).trim();
  return /^[^-]/.test(name) ? name : ref;
}

const hasStaged = async (cwd: string) => (await git(cwd, ["diff", "--cached", "--name-only"])) !== "";

/** A merge has begun, and is not committed yet. */
export const isMerging = (cwd: string): Promise<boolean> =>
  git(cwd, ["rev-parse", "--verify", "--quiet", "MERGE_HEAD"]).then(
    () => true,
    () => false,
  );

/** From the top of the repository. */
export async function listConflicts(cwd: string): Promise<string[]> {
  return (await git(cwd, ["diff", "--name-only", "--diff-filter=U", "-z"])).split("\0").filter(Boolean);
}

/** In the folder that has the branch checked out, or in one made for the moment. */
async function withCheckoutOf(cwd: string, branch: string, act: (folder: string) => Promise<void>): Promise<void> {
  const found = await findCheckoutOf(cwd, branch);
  if (found) return act(found);
  const folder = await mkdtemp(join(tmpdir(), "ruvak-merge-"));
  try {
    await git(cwd, ["worktree", "add", "--quiet", folder, branch]);
    await act(folder);
  } finally {
    await git(cwd, ["worktree", "remove", "--force", folder]).catch(() => {});
    await rm(folder, { recursive: true, force: true });
  }
}
