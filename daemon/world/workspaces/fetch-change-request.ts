import type { z } from "zod";
import type { WorkspaceCreateRequestSchema } from "../../../src/protocol/workspace-messages.ts";
import { findBranch } from "../checkouts/branches.ts";
import { asRef, git } from "../checkouts/git.ts";
import { keepReplaced, placeRequest } from "../forge/choose-request.ts";
import { readBranchName } from "../forge/strangers-branch.ts";
import type { World } from "../world.ts";
import type { BlockedSource } from "./setups.ts";

type WorktreeSource = Extract<z.infer<typeof WorkspaceCreateRequestSchema>["source"], { kind: "worktree" }>;

export interface FetchedRequest {
  /** What the worktree is to hold. */
  checkout: Pick<WorktreeSource, "action" | "refName" | "branchName">;
  /** The branch that it goes into, as far as the forge says it. */
  base: string | undefined;
  /** For a branch that gets a new name here. */
  branchIdea?: string;
  /** Where the commits are kept, for a branch that isn't in the remote's own repository. */
  followed?: string;
  /** Whose code it is, if it comes from another repository. */
  blockedSource?: BlockedSource;
}

/**
 * Fetches the branch of a change request. One of another repository gets a name of its own here: the person may have a
 * branch that is called the same.
 */
export async function fetchChangeRequest(
  { forge }: World,
  root: string,
  { number, projectPath }: { number: number; projectPath?: string | undefined },
): Promise<FetchedRequest> {
  const { items, error } = await forge.search(root, { query: `#${number}`, kinds: ["change_request"] });
  const item = items.find((each) => each.number === number);
  if (!item?.headRefName) throw new Error(error ?? `This host finds no change request ${number}.`);
  if (projectPath && item.projectPath && projectPath.toLowerCase() !== item.projectPath.toLowerCase()) {
    throw new Error(`Change request ${number} of ${projectPath} can't begin here: this is ${item.projectPath}.`);
  }
  const base = item.baseRefName ?? undefined;
  const { branch, owner } = readBranchName(item.headRefName);
  const ref = await forge.findRequestRef(root, number);
  const kept = placeRequest(number);
  const readKept = async () => (await git(root, ["rev-parse", "--verify", kept])).trim();
  const fetchCommit = async () => {
    const known = await readKept().catch(() => undefined);
    // Hooks would hear of it, and the code may be a stranger's.
    await git(root, ["fetch", "--quiet", "--no-tags", "origin", `+${ref}:${kept}`], { withoutHooks: true });
    if (known) await keepReplaced(root, number, known);
    return readKept();
  };
  if (!owner) {
    const there = `+refs/heads/${branch}:refs/remotes/origin/${branch}`;
    await git(root, ["fetch", "--quiet", "--no-tags", "origin", there]).catch(() => {}); // It may be gone, or only here.
    const isThere = await findBranch(root, branch);
    if (isThere?.source === "local") {
      // Git lets a branch only move on like this: one with commits of its own stays, and so does one that is in use.
      const news = `refs/remotes/origin/${branch}:refs/heads/${branch}`;
      await git(root, ["fetch", "--quiet", "--no-write-fetch-head", ".", news]).catch(() => {});
    }
    if (isThere) return { base, checkout: { action: "checkout", refName: branch } };
    return { base, checkout: { action: "branch-off", refName: await fetchCommit(), branchName: branch } };
  }
  const repository = item.projectPath?.split("/").at(-1);
  return {
    base,
    checkout: { action: "branch-off", refName: await fetchCommit(), branchName: undefined },
    branchIdea: asRef(`${owner}-${branch}`),
    followed: kept,
    blockedSource: {
      kind: "change_request",
      forge: item.forge ?? "github",
      number,
      headRepository: repository ? `${owner}/${repository}` : owner,
    },
  };
}

/** Has git remember which request a branch is, wherever it is checked out later, and compare it with that. */
export async function followRequest(root: string, branch: string, place: string): Promise<void> {
  await git(root, ["config", `branch.${branch}.remote`, "."]);
  await git(root, ["config", `branch.${branch}.merge`, place]);
}
