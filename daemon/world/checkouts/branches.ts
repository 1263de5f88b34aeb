import { toErrorMessage } from "../../../src/base/error-message.ts";
import { CheckoutActionError } from "./checkout-error.ts";
import { asRef, git } from "./git.ts";
import { findRoots } from "./read-checkout.ts";

export interface Branch {
  name: string;
  /** Of its latest commit, in seconds. */
  committerDate: number;
  hasLocal: boolean;
  hasRemote: boolean;
  /** Against its namesake on the remote, where that is known. */
  localAhead?: number;
  localBehind?: number;
}

const fields = ["refname", "objectname", "committerdate:unix", "upstream:short", "upstream:track"];

/** The branches here and on the remote, one entry a name, those with the latest commits first. */
export async function listBranches(cwd: string): Promise<Branch[]> {
  const format = `--format=${fields.map((field) => `%(${field})`).join("%00")}`;
  const refs = await git(cwd, ["for-each-ref", "--sort=-committerdate", format, "refs/heads", "refs/remotes/origin"]);
  const branches = new Map<string, Branch & { commit: string }>();
  for (const line of refs.trim().split("\n")) {
    const [ref = "", commit = "", date, upstream, track = ""] = line.split("\0");
    const [, place, name] = /^refs\/(heads|remotes\/origin)\/(.+)$/.exec(ref) ?? [];
    if (!name || (place !== "heads" && name === "HEAD")) continue;
    const known = branches.get(name);
    const branch = known ?? { name, commit, committerDate: Number(date), hasLocal: false, hasRemote: false };
    branches.set(name, branch);
    if (place === "heads") branch.hasLocal = true;
    else branch.hasRemote = true;
    const count = (word: string) => Number(new RegExp(`${word} (\\d+)`).exec(track)?.[1] ?? 0);
    const isSame = known?.commit === commit;
    if (isSame || (upstream === `origin/${name}` && track !== "[gone]")) {
      branch.localAhead = count("ahead");
      branch.localBehind = count("behind");
    }
  }
  return [...branches.values()].map(({ commit: _commit, ...branch }) => branch);
}

/** For what can't be done without a branch. */
export function requireBranch(branch: string | null): string {
  if (branch) return branch;
  throw new CheckoutActionError(
    "NOT_ALLOWED",
    "No branch is checked out here. Begin one in a terminal here first: git switch --create NAME",
  );
}

/** Gives the branch that is checked out, null without one. With `wanted` it fails where that is another. */
export async function requireCurrent(cwd: string, wanted?: string | null): Promise<string | null> {
  const current = (await git(cwd, ["branch", "--show-current"])).trim() || null;
  if (wanted !== undefined && current !== wanted) throw refuseOther(current);
  return current;
}

/** What was meant for one branch is not done to another: an agent can turn to one of its own in the same moment. */
export function refuseOther(current: string | null): CheckoutActionError {
  const branch = current ? `"${current}"` : "no branch";
  return new CheckoutActionError("NOT_ALLOWED", `Nothing was done, since ${branch} is checked out by now.`);
}

/** Finds a branch here, or else at the remote. */
export async function findBranch(
  cwd: string,
  name: string,
): Promise<{ ref: string; source: "local" | "remote" } | undefined> {
  const places = [`refs/heads/${name}`, `refs/remotes/origin/${name}`];
  const refs = (await git(cwd, ["for-each-ref", "--format=%(refname)", ...places])).split("\n");
  const ref = places.find((place) => refs.includes(place));
  return ref ? { ref, source: ref === places[0] ? "local" : "remote" } : undefined;
}

/** What a client calls a branch or commit, as git can take it: a branch as its full ref, whatever its name looks like. */
export async function findRef(cwd: string, name: string): Promise<string> {
  const places = ["refs/heads/", "refs/remotes/"].map((place) => place + name);
  const refs = (await git(cwd, ["for-each-ref", "--format=%(refname)", ...places])).split("\n");
  return places.find((place) => refs.includes(place)) ?? asRef(name);
}

/** The folder that has the branch checked out: git allows one for each. */
export async function findCheckoutOf(cwd: string, branch: string): Promise<string | undefined> {
  const worktrees = (await git(cwd, ["worktree", "list", "--porcelain"])).split("\n\n");
  const found = worktrees.find((worktree) => worktree.split("\n").includes(`branch refs/heads/${branch}`));
  return found?.split("\n")[0]!.slice("worktree ".length);
}

/** Refuses while something is not committed: it would come along. */
export async function switchBranch(cwd: string, name: string): Promise<"local" | "remote"> {
  const found = await findBranch(cwd, name);
  if (!found) throw new CheckoutActionError("NOT_ALLOWED", `There is no branch "${name}".`);
  const holder = await findCheckoutOf(cwd, name);
  if (holder && holder !== (await findRoots(cwd))?.worktreeRoot)
    throw new CheckoutActionError("NOT_ALLOWED", `"${name}" is in use in ${holder}. Go on with it there.`);
  await requireClean(cwd);
  const track = found.source === "remote" ? ["--track", "--create", asRef(name), `origin/${name}`] : [asRef(name)];
  await git(cwd, ["switch", "--quiet", ...track]).catch(async (error: unknown) => {
    if ((await requireCurrent(cwd)) !== name) throw error;
    console.warn(`[Checkouts] A hook has failed after the switch to ${name}. ${toErrorMessage(error)}`);
  });
  return found.source;
}

/** Gives the branch that is checked out another name. */
export async function renameBranch(cwd: string, name: string): Promise<void> {
  await git(cwd, ["branch", "--move", asRef(name)]);
}

/**
 * `branch` is for the error, where the checkout is not the one that the person works in. Submodules and other repositories
 * within don't count: git leaves them as they are, and can't stash them.
 */
export async function requireClean(cwd: string, branch?: string): Promise<void> {
  const status = ["status", "--porcelain", "-z", "--ignore-submodules=all"];
  // The first look goes by the person's settings, which can leave new files out. In a full list only repositories end in "/".
  const entries = (await git(cwd, status)) && (await git(cwd, [...status, "--untracked-files=all"]));
  if (entries.split("\0").some((entry) => entry && !entry.endsWith("/"))) {
    const where = branch ? ` on ${branch}` : "";
    throw new CheckoutActionError("NOT_ALLOWED", `There are uncommitted changes${where}. Commit or stash them first.`);
  }
}
