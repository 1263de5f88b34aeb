import { readSettings } from "./git.ts";
import { prepareLook } from "./look-with-git.ts";
import { ownProgram, usualWays } from "./own-programs.ts";
import { findRoots } from "./read-checkout.ts";

/** How often a repository that is on screen asks its remote what is new. */
export const fetchPauseMs = 3 * 60_000;

/** Learns of what others have pushed, for checkouts that are on screen. A failure is not reported. */
export class QuietFetch {
  /** By repository. */
  readonly #fetchedAt = new Map<string, number>();

  /** Answers whether there may be news. Worktrees share what one of them has fetched. */
  async run(cwd: string): Promise<boolean> {
    const { mainRoot } = (await findRoots(cwd)) ?? {};
    if (!mainRoot || Date.now() - (this.#fetchedAt.get(mainRoot) ?? 0) < fetchPauseMs) return false;
    this.#fetchedAt.set(mainRoot, Date.now());
    return fetchQuietly(mainRoot, []); // A worktree may follow another remote, or none.
  }
}

/**
 * Fetches without a word to the repository's own programs, which a stranger may have named: where it would take one of
 * them, nothing is fetched. `what` is for git: with nothing in it, the news of all branches. `timeout` is in milliseconds: a
 * line that has died without a word would keep git waiting for ever.
 */
export async function fetchQuietly(cwd: string, what: readonly string[], timeout = fetchPauseMs): Promise<boolean> {
  const settings = await readSettings(cwd);
  const own = settings.filter(({ isRepositorys }) => isRepositorys).map(({ name }) => name);
  if (own.some((name) => ownProgram.test(name)) || !own.some((name) => /^remote\./i.test(name))) return false;
  const look = await prepareLook(cwd, settings);
  const quiet = ["--quiet", "--no-auto-maintenance", "--no-recurse-submodules"];
  await look(["fetch", ...quiet, ...what], { env: usualWays, timeout });
  return true;
}
