import { existsSync } from "node:fs";
import { toErrorMessage } from "../../../src/base/error-message.ts";
import { requireCurrent } from "./branches.ts";
import { CheckoutActionError } from "./checkout-error.ts";
import { git, readSettings } from "./git.ts";
import { listConflicts, merge } from "./merge.ts";

const upstream = "@{upstream}";

/**
 * Brings in what others have pushed to this branch. Where both sides have commits of their own, git's settings say whether
 * they are merged, or those from here put on top. No other branch is changed.
 */
export async function pull(cwd: string, branch: string | null): Promise<void> {
  if (await isRebasing(cwd)) {
    throw new CheckoutActionError("NOT_ALLOWED", "A rebase has begun there. Finish it first.");
  }
  await git(cwd, ["fetch", "--quiet"]);
  await requireCurrent(cwd, branch); // The remote can have taken seconds.
  const rebase = (await haveDiverged(cwd)) && (await findRebase(cwd));
  if (rebase) await putOnTop(cwd, rebase);
  else await merge(cwd, upstream);
}

async function haveDiverged(cwd: string): Promise<boolean> {
  const counts = (await git(cwd, ["rev-list", "--left-right", "--count", `HEAD...${upstream}`])).trim();
  return counts.split("\t").every((count) => count !== "0");
}

/** How `git rebase` is to be started; nothing when it is not wanted. */
async function findRebase(cwd: string): Promise<readonly string[] | undefined> {
  const branch = (await git(cwd, ["branch", "--show-current"])).trim();
  const settings = await readSettings(cwd);
  const find = (wanted: string) => settings.findLast(({ name }) => name === wanted)?.value.toLowerCase();
  const wish = find(`branch.${branch}.rebase`) ?? find("pull.rebase");
  if (wish === "merges" || wish === "m") return ["rebase", "--quiet", "--rebase-merges"];
  // Nobody could edit a list of commits here, so "interactive" takes them all as they are. An empty value is a yes.
  const isWanted = wish !== undefined && /^(true|yes|on|[1-9]\d*|interactive|i|)$/.test(wish);
  return isWanted ? ["rebase", "--quiet"] : undefined;
}

async function putOnTop(cwd: string, rebase: readonly string[]): Promise<void> {
  if (await git(cwd, ["status", "--porcelain", "--untracked-files=no", "--ignore-submodules=all"])) {
    throw new CheckoutActionError(
      "NOT_ALLOWED",
      "Commit first: your commits are to go on top of what is new, and what is not committed would be in the way.",
    );
  }
  try {
    await git(cwd, rebase, { env: { GIT_EDITOR: "true", GIT_SEQUENCE_EDITOR: "true", LANGUAGE: "en" } });
  } catch (error) {
    // An agent may have begun one in the same moment, which is not ours to undo.
    if (toErrorMessage(error).includes("already a rebase")) throw error;
    const conflicts = await listConflicts(cwd);
    if (await isRebasing(cwd)) await git(cwd, ["rebase", "--abort"]);
    if (conflicts.length === 0) throw error;
    throw new CheckoutActionError(
      "MERGE_CONFLICT",
      `Both sides have changed ${conflicts.join(", ")}, so nothing was pulled. You can ask an agent to do it.`,
    );
  }
}

async function isRebasing(cwd: string): Promise<boolean> {
  const places = ["rebase-merge", "rebase-apply"].flatMap((name) => ["--git-path", name]);
  const paths = await git(cwd, ["rev-parse", "--path-format=absolute", ...places]);
  return paths.trim().split("\n").some(existsSync);
}
