import { findRef } from "../checkouts/branches.ts";
import { findMainBranch } from "../checkouts/find-base.ts";
import { git, readSettings } from "../checkouts/git.ts";
import { listRequestPlaces, readPlacedNumber } from "../forge/choose-request.ts";

/**
 * Of the change requests with these numbers, one from which a branch or commit has anything. There can be thousands, so git
 * is asked for all at once.
 */
export async function findRequestBelow(
  root: string,
  name: string,
  numbers: readonly number[],
): Promise<number | undefined> {
  const known = await listKnown(root);
  const own = await git(root, ["rev-list", await findRef(root, name), ...known, "--"]);
  const places = own ? await listRequestPlaces(root, numbers) : [];
  if (places.length === 0) return undefined;
  // Each commit, and the place by which git has come to it.
  const theirs = await git(root, ["log", "--format=%H %S", "--stdin", ...known], { input: places.join("\n") });
  const commits = new Set(own.trim().split("\n"));
  const lines = theirs.split("\n").map((line) => line.split(" "));
  const [, place] = lines.find(([commit = ""]) => commits.has(commit)) ?? [];
  return place === undefined ? undefined : readPlacedNumber(place);
}

/** For git: what the remote's own branches or the main one have as well is no request's any more. */
async function listKnown(root: string): Promise<string[]> {
  const main = await findMainBranch(root);
  // Many people have all change requests fetched among the remote's branches.
  const fetched = (await readSettings(root)).filter(({ name }) => name === "remote.origin.fetch");
  const others = fetched.filter(({ value }) => !/^\+?refs\/heads\//.test(value));
  const excluded = others.map(({ value }) => `--exclude=${value.split(":")[1]}`);
  return ["--not", ...excluded, "--glob=refs/remotes/origin", ...(main ? [main] : [])];
}
