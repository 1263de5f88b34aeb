import { LRUCache } from "../../../src/base/lru-cache.ts";
import { git } from "../checkouts/git.ts";
import { fetchQuietly } from "../checkouts/quiet-fetch.ts";
import type { CheckoutSummary } from "../checkouts/read-checkout.ts";
import type { FoundRequest } from "./forge-module.ts";

const there = "refs/remotes/origin/";

/** The name under which the remote has the branch: a new one was started from the main branch, and may still follow it. */
export function findHeadName({ branch, upstream, base }: CheckoutSummary): string | null {
  const remote = upstream?.startsWith(there) ? upstream.slice(there.length) : undefined;
  return remote && remote !== base?.replace(/^origin\//, "") ? remote : branch;
}

/** The request that a branch was fetched from by its number, as one from a fork is. */
export function findRequestNumber({ followed }: CheckoutSummary): number | undefined {
  const [, number] = /^refs\/(?:pull|merge-requests)\/(\d+)\/head$/.exec(followed ?? "") ?? [];
  return number === undefined ? undefined : Number(number);
}

/** By both commits: what one holds of the other never changes. */
const comparisons = new LRUCache<string, boolean>(1000);

/**
 * Whether a request that is over had all that the branch has. If not, the branch is being used again, and the request is
 * none of its business. `ref` is where the remote has the request's last commit.
 */
export async function hadAll(
  cwd: string,
  commit: string | null,
  { headCommit }: FoundRequest,
  ref: string,
): Promise<boolean> {
  if (commit === headCommit) return true;
  if (!commit || !/^[0-9a-f]{40,64}$/.test(headCommit)) return false;
  const key = `${commit} ${headCommit}`;
  const known = comparisons.get(key);
  if (known !== undefined) return known;
  const count = () => git(cwd, ["rev-list", "--count", "--max-count=1", commit, "--not", headCommit]);
  // Somebody else may have pushed to the branch before it was merged.
  const missing = await count().catch(async () => {
    await fetchQuietly(cwd, ["--no-tags", "--no-write-fetch-head", "origin", ref]);
    return count();
  });
  const had = missing.trim() === "0";
  comparisons.set(key, had);
  return had;
}
