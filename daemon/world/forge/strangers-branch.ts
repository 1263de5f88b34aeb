/**
 * Of a change request from another repository, the branch is called by its owner, too: "owner:branch". Git allows no colon
 * in the name of a branch, so this is how the host knows a stranger's code. The owner of a repository that is gone is
 * unknown, and a stranger all the same.
 */
export function nameStrangersBranch(owner: string | null | undefined, branch: string): string {
  return `${owner || "unknown"}:${branch}`;
}

/** Without an owner it is a branch of the repository itself. */
export function readBranchName(name: string): { branch: string; owner: string | undefined } {
  const [branch = "", owner] = name.split(":").toReversed();
  return { branch, owner };
}
