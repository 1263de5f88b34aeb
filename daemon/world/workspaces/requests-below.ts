import { findRef } from "../checkouts/branches.ts";
import { findMainBranch } from "../checkouts/find-base.ts";
import { git } from "../checkouts/git.ts";
import { placeReplaced, placeRequest } from "../forge/choose-request.ts";

/**
 * Those of the change requests on which a branch or commit builds. What the remote's own branches or the main one have as
 * well is no request's any more.
 */
export async function findRequestsBelow(root: string, name: string, numbers: readonly number[]): Promise<number[]> {
  const main = await findMainBranch(root);
  const known = ["--not", "--remotes=origin", ...(main ? [main] : [])];
  // Without such a branch or commit git fails, and says so itself where that matters.
  const list = git(root, ["rev-list", "--parents", await findRef(root, name), ...known]).catch(() => "");
  const news = (await list).trim();
  if (!news) return [];
  const commits = news.split("\n").map((line) => line.split(" "));
  const all = new Set(commits.map(([commit]) => commit));
  // What a request shares with the branch began with one of these. There are several where others were merged.
  const first = commits.filter(([, ...parents]) => !parents.some((parent) => all.has(parent)));
  const places = numbers.flatMap((number) => [placeRequest(number), placeReplaced(number)]);
  const contains = first.map(([commit]) => `--contains=${commit}`);
  const found = await git(root, ["for-each-ref", "--format=%(refname:lstrip=3)", ...contains, ...places]);
  const below = found.split("\n").map((place) => parseInt(place)); // "7" or "7/COMMIT"
  return numbers.filter((number) => below.includes(number));
}
