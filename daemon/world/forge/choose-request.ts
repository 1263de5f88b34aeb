import { LRUCache } from "../../../src/base/lru-cache.ts";
import { git } from "../checkouts/git.ts";
import { fetchPauseMs, fetchQuietly } from "../checkouts/quiet-fetch.ts";
import type { CheckoutSummary } from "../checkouts/read-checkout.ts";
import type { FoundRequest } from "./forge-module.ts";

const there = "refs/remotes/origin/";

/** The name under which the remote has the branch: a new one was started from the main branch, and may still follow it. */
export function findHeadName({ branch, upstream, base, main }: CheckoutSummary): string | null {
  const remote = upstream?.startsWith(there) ? upstream.slice(there.length) : undefined;
  const isShared = [base, main].some((name) => name?.replace(/^origin\//, "") === remote);
  return remote && !isShared ? remote : branch;
}

/**
 * Where this host keeps the commits of a request that comes from another repository. The branch that was made of them
 * follows it, by which git remembers the request's number.
 */
export const placeRequest = (number: number): string => `refs/ruvak/requests/${number}`;
/** Those that its author has replaced since. Branches that were begun on them are still that person's code. */
const placeReplaced = (number: number, commit: string) => `refs/ruvak/replaced/${number}/${commit}`;
export const readPlacedNumber = (place: string): number => Number(place.split("/")[3]);

/** The places of all commits that this host has had of these requests. */
export async function listRequestPlaces(root: string, numbers: readonly number[]): Promise<string[]> {
  const all = await git(root, ["for-each-ref", "--format=%(refname)", "refs/ruvak/requests", "refs/ruvak/replaced"]);
  return all.split("\n").filter((place) => numbers.includes(readPlacedNumber(place)));
}

/** To be called when a request was fetched anew. `commit` was its last one until then. */
export async function keepReplaced(root: string, number: number, commit: string): Promise<void> {
  const isReplaced = await git(root, ["rev-list", "--max-count=1", commit, "--not", placeRequest(number)]);
  if (isReplaced) await git(root, ["update-ref", placeReplaced(number, commit), commit], { withoutHooks: true });
}

/** The request that a branch follows. The forges' own programs write it in their way. */
export function findRequestNumber({ followed }: CheckoutSummary): number | undefined {
  const [, here, remote] =
    /^refs\/(?:ruvak\/requests\/(\d+)|(?:pull|merge-requests)\/(\d+)\/head)$/.exec(followed ?? "") ?? [];
  return here || remote ? Number(here ?? remote) : undefined;
}

/** Where this host keeps what the remote has of the branch. */
export function findRemotePlace(checkout: CheckoutSummary): string {
  const number = findRequestNumber(checkout);
  return number === undefined ? `${there}${findHeadName(checkout)}` : placeRequest(number);
}

/** In milliseconds. Who asks what became of a request waits for it. */
const longestFetch = 30_000;
/** By folder, commit and ref. Git may lack the sign-in that the forge's program has: not every look is to try again. */
const fetches = new LRUCache<string, { startedAt: number; ended: Promise<boolean> }>(1000);

/** Fetches a request's last commit. Answers false where that has failed, or was tried a moment ago. */
function fetchCommit(cwd: string, { headCommit }: FoundRequest, what: string): Promise<boolean> {
  const key = `${cwd} ${headCommit} ${what}`;
  const known = fetches.get(key);
  if (known && Date.now() - known.startedAt < fetchPauseMs) return known.ended.then(() => false);
  const options = ["--no-tags", "--no-write-fetch-head", "origin", what];
  const ended = fetchQuietly(cwd, options, longestFetch).catch(() => false);
  fetches.set(key, { startedAt: Date.now(), ended });
  return ended;
}

/** Fetches what is new of a request that is followed, so that it can be pulled. Answers whether there was anything. */
export async function fetchRequest(cwd: string, request: FoundRequest, ref: string): Promise<boolean> {
  const place = placeRequest(request.number);
  const known = (await git(cwd, ["rev-parse", "--verify", "--quiet", place]).catch(() => "")).trim();
  if (!known || known === request.headCommit) return false;
  const isNew = await fetchCommit(cwd, request, `+${ref}:${place}`);
  if (isNew) await keepReplaced(cwd, request.number, known);
  return isNew;
}

/** By both commits: what one holds of the other never changes. */
const comparisons = new LRUCache<string, boolean>(1000);

/**
 * Whether a request that is over had all that the branch has. If not, the branch is being used again, and the request is
 * none of its business. `ref` is where the remote has the request's last commit.
 */
export async function hadAll(cwd: string, commit: string | null, request: FoundRequest, ref: string): Promise<boolean> {
  const { headCommit } = request;
  if (commit === headCommit) return true;
  if (!commit || !/^[0-9a-f]{40,64}$/.test(headCommit)) return false;
  const key = `${commit} ${headCommit}`;
  const known = comparisons.get(key);
  if (known !== undefined) return known;
  const count = () => git(cwd, ["rev-list", "--count", "--max-count=1", commit, "--not", headCommit]);
  // Somebody else may have pushed to the branch before it was merged.
  const missing = await count().catch(async () => {
    await fetchCommit(cwd, request, ref);
    return count();
  });
  const had = missing.trim() === "0";
  comparisons.set(key, had);
  return had;
}
