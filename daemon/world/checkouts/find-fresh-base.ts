import { toErrorMessage } from "../../../src/base/error-message.ts";
import { findMainBranch } from "./find-base.ts";
import { git } from "./git.ts";

/** In milliseconds. */
const longestFetch = 60_000;

/**
 * Where work begins that nobody begins by hand: at the base with what others have pushed to it by now, as far as the remote
 * can be asked. Undefined where no branch stands out.
 */
export async function findFreshBase(cwd: string): Promise<string | undefined> {
  try {
    if (await git(cwd, ["remote"])) await git(cwd, ["fetch", "--quiet"], { timeout: longestFetch });
  } catch (error) {
    console.warn(`[Checkouts] ${cwd} may lack what is new in its remote. ${toErrorMessage(error)}`);
  }
  const base = await findMainBranch(cwd);
  // While the branch is checked out, the remote's stands for it, which may lack what has yet to be pushed.
  const own = base?.replace("refs/remotes/origin/", "refs/heads/");
  const hasMore = own && own !== base && (await isWithin(cwd, base!, own));
  return (hasMore ? own : base) ?? undefined;
}

const isWithin = (cwd: string, commit: string, other: string): Promise<boolean> =>
  git(cwd, ["merge-base", "--is-ancestor", commit, other]).then(
    () => true,
    () => false,
  );
