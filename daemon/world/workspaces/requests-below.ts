import { findRef } from "../checkouts/branches.ts";
import { findMainBranch } from "../checkouts/find-base.ts";
import { git, readSettings } from "../checkouts/git.ts";
import { listRequestPlaces, readPlacedNumber } from "../forge/choose-request.ts";

/**
 * Of the change requests with these numbers, one from which a branch or commit has anything. There can be thousands, so git
 * is asked for all at once. `waiting` are the branches that this host has made of them: to push one allows nothing.
 */
export async function findRequestBelow(
  root: string,
  name: string,
  numbers: readonly number[],
  waiting: readonly string[],
): Promise<number | undefined> {
  const known = await listKnown(root, waiting);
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

/**
 * Notes that a person has allowed what is checked out here. The same request can wait anew in another workspace, and must not
 * take that back.
 */
export async function keepAllowed(cwd: string, workspaceId: string): Promise<void> {
  await git(cwd, ["update-ref", `refs/ruvak/allowed/${workspaceId}`, "HEAD"], { withoutHooks: true });
}

/** For git: what the remote's own branches or the main one have as well is no request's any more, nor what was allowed. */
async function listKnown(root: string, waiting: readonly string[]): Promise<string[]> {
  const main = await findMainBranch(root);
  // Many people have all change requests fetched among the remote's branches.
  const fetched = (await readSettings(root)).filter(({ name }) => name === "remote.origin.fetch");
  const others = fetched.filter(({ value }) => !/^\+?refs\/heads\//.test(value));
  const places = [
    ...others.map(({ value }) => value.split(":")[1]),
    ...waiting.map((name) => `refs/remotes/origin/${name}`),
  ];
  const excluded = places.map((place) => `--exclude=${place}`);
  return ["--not", ...excluded, "--glob=refs/remotes/origin", "--glob=refs/ruvak/allowed", ...(main ? [main] : [])];
}
