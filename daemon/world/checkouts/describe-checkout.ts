import type { CheckoutStatusPayload } from "../../../src/protocol/checkout-records.ts";
import type { World } from "../world.ts";

/** What clients are told of a folder, as it was at the last look. */
export function describeCheckout({ checkouts, workspaces }: World, cwd: string, requestId = ""): CheckoutStatusPayload {
  const common = { cwd, requestId, error: null };
  const checkout = checkouts.get(cwd);
  if (!checkout) {
    const nothing = { repoRoot: null, currentBranch: null, isDirty: null, baseRef: null, aheadBehind: null };
    const noRemote = { aheadOfOrigin: null, behindOfOrigin: null, remoteUrl: null, hasRemote: false };
    const refusal = checkouts.refusalOf(cwd);
    const error = refusal === undefined ? null : { code: "NOT_ALLOWED" as const, message: refusal };
    return { ...common, ...nothing, ...noRemote, error, isGit: false, isRuvakOwnedWorktree: false };
  }
  const { worktreeRoot, mainRoot, branch, base, upstream, ...facts } = checkout;
  const status = {
    ...common,
    isGit: true as const,
    repoRoot: worktreeRoot,
    currentBranch: branch,
    isDirty: facts.isDirty,
    aheadBehind: facts.aheadBehind,
    // One that is gone from the remote can't be compared with, and nothing can begin there.
    upstreamRef: facts.aheadOfOrigin === null ? null : upstream,
    aheadOfOrigin: facts.aheadOfOrigin,
    behindOfOrigin: facts.behindOfOrigin,
    remoteUrl: facts.remoteUrl,
    hasRemote: facts.remoteUrl !== null,
  };
  const isOwned = workspaces.directory.entries.some(
    ({ workspaceDirectory, workspaceKind }) => workspaceDirectory === cwd && workspaceKind === "worktree",
  );
  if (isOwned) return { ...status, isRuvakOwnedWorktree: true, mainRepoRoot: mainRoot, baseRef: base ?? "" };
  const mainRepoRoot = mainRoot === worktreeRoot ? null : mainRoot;
  return { ...status, isRuvakOwnedWorktree: false, mainRepoRoot, baseRef: base };
}
