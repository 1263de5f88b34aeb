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

/**
 * Where this host keeps the commits of a request that comes from another repository. The branch that was made of them
 * follows it, by which git remembers the request's number.
 */
export const placeRequest = (number: number): string => `refs/ruvak/requests/${number}`;

/** The request that a branch follows. The forges' own programs write it in their way. */
export function findRequestNumber({ followed }: CheckoutSummary): number | undefined {
  const [, here, remote] =
    /^refs\/(?:ruvak\/requests\/(\d+)|(?:pull|merge-requests)\/(\d+)\/head)$/.exec(followed ?? "") ?? [];
  return here || remote ? Number(here ?? remote) : undefined;
}

/** Fetches what is new of a request that is followed, so that it can be pulled. Answers whether there was anything. */
export async function fetchRequest(cwd: string, { number, headCommit }: FoundRequest, ref: string): Promise<boolean> {
  const place = placeRequest(number);
  const known = await git(cwd, ["rev-parse", "--verify", "--quiet", place]).catch(() => "");
  if (!known || known.trim() === headCommit) return false;
  return fetchQuietly(cwd, ["--no-tags", "--no-write-fetch-head", "origin", `+${ref}:${place}`]).catch(() => false);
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
