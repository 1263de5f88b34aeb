import { expect, test } from "vitest";
import { CheckoutStatusUpdateSchema } from "./checkout-messages.ts";
import { CheckoutPrStatusSchema } from "./checkout-records.ts";

const none = { currentBranch: null, baseRef: null, aheadBehind: null, aheadOfOrigin: null, behindOfOrigin: null };
const folder = {
  ...none,
  cwd: "/a",
  error: null,
  requestId: "r",
  isGit: false,
  isRuvakOwnedWorktree: false,
  repoRoot: null,
  isDirty: null,
  hasRemote: false,
  remoteUrl: null,
};
const repository = { ...folder, isGit: true, repoRoot: "/a", isDirty: true };
const worktree = { ...repository, isRuvakOwnedWorktree: true, mainRepoRoot: "/m", baseRef: "main" };
const prStatus = { cwd: "/a", status: null, githubFeaturesEnabled: true, error: null, requestId: "r" };

test.each([
  ["a plain folder", folder, folder],
  ["a plain folder with a repository's root", { ...folder, repoRoot: "/a" }, undefined],
  ["a repository", repository, { ...repository, mainRepoRoot: null }],
  ["an owned worktree", worktree, worktree],
  ["an owned worktree without a base", { ...worktree, baseRef: null }, undefined],
  [
    "both halves of an update",
    { ...worktree, subscriptionId: "s", prStatus, stray: 1 },
    { ...worktree, subscriptionId: "s", prStatus: { ...prStatus, forge: "github" } },
  ],
  ["half a pull-request answer", { ...worktree, prStatus: { cwd: "/a" } }, undefined],
])("a status update carries %s", (_name, payload, expected) => {
  const parsed = CheckoutStatusUpdateSchema.safeParse({ type: "checkout_status_update", payload });
  expect(parsed.data?.payload).toEqual(expected);
});

test("a pull request always has its merge facts in full", () => {
  const text = { url: "u", title: "t", state: "open", baseRefName: "main", headRefName: "x", isMerged: false };
  expect(CheckoutPrStatusSchema.parse({ ...text, mergeable: 4, github: {} })).toEqual({
    ...text,
    forge: "github",
    isDraft: false,
    mergeable: "UNKNOWN",
    checks: [],
    github: {
      mergeStateStatus: null,
      autoMergeRequest: null,
      viewerCanEnableAutoMerge: false,
      viewerCanDisableAutoMerge: false,
      viewerCanMergeAsAdmin: false,
      viewerCanUpdateBranch: false,
      repository: {
        autoMergeAllowed: false,
        mergeCommitAllowed: false,
        squashMergeAllowed: false,
        rebaseMergeAllowed: false,
        viewerDefaultMergeMethod: null,
      },
      isMergeQueueEnabled: false,
      isInMergeQueue: false,
    },
  });
  expect(CheckoutPrStatusSchema.parse(text).mergeable).toBe("UNKNOWN");
});
