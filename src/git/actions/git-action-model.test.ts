/*
 * Checks which git action comes first, which ones the menu lists and in what order, and which
 * reason an action gives when it would do nothing. Each case is a small change laid over one base
 * input, a clean and pushed branch with one commit and no change request. The change goes through
 * buildGitActions with idle runtimes and a translator that returns the end of the key, so
 * expectations name keys and not wording. The tables cover the order of precedence as much as the
 * single conditions, which is why many rows make several conditions true at once.
 */
import type { TFunction } from "i18next";
import { expect, test } from "vitest";
import type { ForgeMergeCapability } from "../forge/forge-facts";
import { getForgePresentation } from "../forge/forge-presentation";
import { buildGitActions, GIT_ACTION_IDS, type GitActionId, type GitActionsInput } from "./git-action-model";

/** A clean branch with work in it that is pushed, and no change request yet. */
const branch: GitActionsInput = {
  forgeFeaturesEnabled: true,
  forge: getForgePresentation("github"),
  autoMergeActionsEnabled: true,
  hasPullRequest: false,
  pullRequestUrl: null,
  pullRequestState: null,
  pullRequestIsDraft: false,
  pullRequestIsMerged: false,
  pullRequestMergeable: "UNKNOWN",
  mergeCapability: null,
  hasRemote: true,
  isRuvakOwnedWorktree: false,
  isOnBaseBranch: false,
  hasUncommittedChanges: false,
  baseRefAvailable: true,
  baseRefLabel: "main",
  aheadCount: 1,
  behindBaseCount: 0,
  aheadOfOrigin: 0,
  behindOfOrigin: 0,
  shouldPromoteArchive: false,
  shipDefault: "pr",
};
/**
 * Spread over the base input this gives an open change request without conflicts. As
 * mergeCapability stays null, it can be merged on the strength of the branch counts alone.
 */
const open = {
  hasPullRequest: true,
  pullRequestUrl: "https://x.y/pull/1",
  pullRequestState: "open" as const,
  pullRequestMergeable: "MERGEABLE" as const,
};
/**
 * Here "merge" comes before "squash" on purpose of the order test: with no preferred method the
 * expected first action is still the squash merge, as the order of the model counts and not that
 * of this list.
 */
const ready: ForgeMergeCapability = {
  directMergeReady: true,
  canEnableAutoMerge: false,
  autoMergeEnabled: false,
  canDisableAutoMerge: false,
  mergeBlockedByQueue: false,
  allowedMethods: ["merge", "squash", "rebase"],
  preferredMethod: null,
};
/**
 * The forge won't merge right now but would accept an order to do so later.
 */
const waiting = { ...ready, directMergeReady: false, canEnableAutoMerge: true };
/**
 * Auto-merge is already on, yet canDisableAutoMerge stays false, so this account can't turn it
 * off.
 */
const merging = { ...ready, directMergeReady: false, autoMergeEnabled: true };
/**
 * The count has to be zero as well, since the base branch has nothing ahead of itself.
 */
const onMain = { isOnBaseBranch: true, aheadCount: 0 };
/**
 * Nothing is left to bring to the base, which rules out merging the branch and creating a change
 * request.
 */
const done = { aheadCount: 0 };

/** Each text as the end of its key. */
const t = ((key: string) => key.split(".").slice(3).join(".")) as TFunction;

/**
 * The change is shallow: a mergeCapability in it replaces the whole object, so cases spread ready,
 * waiting or merging themselves. Ids in disabled get a runtime that can't be carried out now.
 */
function build(change: Partial<GitActionsInput>, disabled: readonly GitActionId[] = []) {
  const runtime = (id: GitActionId) => ({
    disabled: disabled.includes(id),
    status: "idle" as const,
    icon: null,
    handler: () => {},
  });
  // Each id needs an entry, because the actions that are left out of the menu are built as well
  // and read their runtime too.
  const all = Object.fromEntries(GIT_ACTION_IDS.map((id) => [id, runtime(id)]));
  return buildGitActions({ ...branch, ...change }, all as Record<GitActionId, ReturnType<typeof runtime>>, t);
}

// Each row gives the expected primary action and the change that leads to it. Rows with several
// true conditions pin the precedence: with uncommitted changes and one commit both ahead and
// behind, "commit" wins; without the uncommitted changes, "pull" wins over "push".
test.each<[GitActionId | undefined, Partial<GitActionsInput>]>([
  ["archive-workspace", { shouldPromoteArchive: true, hasUncommittedChanges: true }],
  ["commit", { hasUncommittedChanges: true, behindOfOrigin: 1, aheadOfOrigin: 1 }],
  ["pull", { behindOfOrigin: 1, aheadOfOrigin: 1 }],
  ["push", { aheadOfOrigin: 1, ...open, mergeCapability: ready }],
  ["push", { isRuvakOwnedWorktree: true, aheadOfOrigin: null, behindOfOrigin: null }],
  ["pr", { aheadOfOrigin: null, behindOfOrigin: null }],
  ["merge-pr-squash", { ...open, mergeCapability: ready }],
  ["merge-pr-rebase", { ...open, mergeCapability: { ...ready, preferredMethod: "rebase" } }],
  [
    "merge-pr-merge",
    { ...open, mergeCapability: { ...ready, allowedMethods: ["rebase", "merge"], preferredMethod: "squash" } },
  ],
  ["merge-pr-squash", open],
  ["pr", { ...open, behindOfOrigin: null }],
  ["pr", { ...open, behindBaseCount: 1 }],
  ["pr", { ...open, pullRequestMergeable: "UNKNOWN" }],
  ["pr", { ...open, mergeCapability: ready, pullRequestIsDraft: true }],
  ["pr", { ...open, mergeCapability: ready, pullRequestMergeable: "CONFLICTING" }],
  ["pr", { ...open, mergeCapability: { ...ready, mergeBlockedByQueue: true } }],
  ["pr", { ...open, mergeCapability: { ...ready, allowedMethods: [] } }],
  ["enable-pr-auto-merge-squash", { ...open, mergeCapability: waiting, ...done }],
  ["pr", { ...open, mergeCapability: waiting, autoMergeActionsEnabled: false }],
  ["pr", { ...open, mergeCapability: merging, shipDefault: "merge" }],
  ["merge-branch", { shipDefault: "merge" }],
  ["merge-branch", { forgeFeaturesEnabled: false, baseRefAvailable: false }],
  ["merge-from-base", { ...done, behindBaseCount: 1 }],
  ["pr", { ...done, ...open, pullRequestState: "closed" }],
  ["archive-workspace", { ...done, isRuvakOwnedWorktree: true, aheadOfOrigin: null }],
  [undefined, onMain],
  [undefined, { ...onMain, hasRemote: false, behindOfOrigin: 1 }],
])("first comes %s with %j", (id, change) => {
  // An expected undefined stands for a null primary, which the optional access turns into
  // undefined.
  expect(build(change).primary?.id).toBe(id);
});

/**
 * Listed on the base branch too, even when there is nothing to pull or push.
 */
const always = ["pull", "push", "pull-and-push"];
/**
 * The order is part of the expectation, as the lists are compared element by element.
 */
const onBranch = [...always, "merge-from-base", "merge-branch", "pr"];

// Optional rows sit between "pr" and "archive-workspace". Archiving drops out of the list when it
// is the primary action, as the third case shows. The case that merges by itself has no change
// request in its input: the row to end auto-merge depends on the capability and the host's setting
// alone.
test.each<[string, Partial<GitActionsInput>, string[]]>([
  ["the base branch", onMain, [...always, "archive-workspace"]],
  ["a branch", {}, [...onBranch, "archive-workspace"]],
  ["a branch that is done", { shouldPromoteArchive: true }, onBranch],
  [
    "a change request that can be merged in two ways",
    { ...open, mergeCapability: { ...ready, allowedMethods: ["rebase", "merge"] } },
    [...onBranch, "merge-pr-merge", "merge-pr-rebase", "archive-workspace"],
  ],
  [
    "a change request that waits for its checks",
    { ...open, mergeCapability: { ...waiting, allowedMethods: ["squash"] } },
    [...onBranch, "enable-pr-auto-merge-squash", "archive-workspace"],
  ],
  [
    "a change request that merges by itself",
    { mergeCapability: merging },
    [...onBranch, "disable-pr-auto-merge", "archive-workspace"],
  ],
])("the menu of %s", (_name, change, ids) => {
  expect(build(change).secondary.map(({ id }) => id)).toEqual(ids);
});

// The middle column is the end of the message key, or undefined where the action would do
// something. Rows that break two conditions fix which reason is given: without a remote and with
// uncommitted changes, "pull" names the remote.
test.each<[GitActionId, string | undefined, Partial<GitActionsInput>]>([
  ["pull", "pullNoRemote", { hasRemote: false, hasUncommittedChanges: true }],
  ["pull", "pullDirty", { hasUncommittedChanges: true, behindOfOrigin: null }],
  ["pull", "pullNoRemote", { behindOfOrigin: null }],
  ["pull", "pullUpToDate", {}],
  ["pull", undefined, { behindOfOrigin: 1 }],
  ["push", "pushNoRemote", { hasRemote: false }],
  ["push", "pushBehind", { behindOfOrigin: 1, aheadOfOrigin: 1 }],
  ["push", "pushNothing", { aheadOfOrigin: null }],
  ["push", undefined, { aheadOfOrigin: 1, hasUncommittedChanges: true }],
  ["pull-and-push", "pullAndPushNoRemote", { hasRemote: false }],
  ["pull-and-push", "pullAndPushDirty", { hasUncommittedChanges: true }],
  ["pull-and-push", "pullAndPushNoIncoming", { behindOfOrigin: null }],
  ["pull-and-push", "pullAndPushInSync", {}],
  ["pull-and-push", "pullAndPushNoIncoming", { aheadOfOrigin: 1 }],
  ["pull-and-push", "pullAndPushNothingToPush", { behindOfOrigin: 1 }],
  ["pull-and-push", undefined, { behindOfOrigin: 1, aheadOfOrigin: 1 }],
  ["pr", "viewPrNoForge", { ...open, forgeFeaturesEnabled: false }],
  ["pr", undefined, { ...open, ...done }],
  ["pr", "createPrNoForge", { ...done, forgeFeaturesEnabled: false }],
  ["pr", "createPrNoCommits", done],
  ["pr", undefined, {}],
  ["disable-pr-auto-merge", "autoMergeCannotDisable", { mergeCapability: merging }],
  ["disable-pr-auto-merge", undefined, { mergeCapability: { ...merging, canDisableAutoMerge: true } }],
  ["merge-branch", "mergeNoBase", { baseRefAvailable: false }],
  ["merge-branch", "mergeDirty", { hasUncommittedChanges: true }],
  ["merge-branch", "mergeNothing", done],
  ["merge-branch", undefined, {}],
  ["merge-from-base", "updateNoBase", { baseRefAvailable: false }],
  ["merge-from-base", "updateDirty", { hasUncommittedChanges: true }],
  ["merge-from-base", "updateCurrent", {}],
  ["merge-from-base", undefined, { behindBaseCount: 1 }],
  ["archive-workspace", undefined, { hasUncommittedChanges: true }],
])("%s says %s with %j", (id, message, change) => {
  const { secondary } = build(change);
  // The assertion holds only for ids that the menu lists under the given change, so a row for
  // "disable-pr-auto-merge" has to bring a capability with auto-merge on.
  const action = secondary.find((each) => each.id === id)!;
  // With no message the expression is undefined itself, so one line covers both kinds of row.
  expect(action.unavailableMessage).toBe(message && `unavailable.${message}`);
  // While an action is disabled by its runtime, the property has to be absent altogether and not
  // merely undefined.
  expect(build(change, [id]).secondary.find((each) => each.id === id)).not.toHaveProperty("unavailableMessage");
});

// The label is the text for auto-merge being on, and the refusal comes from the capability, as the
// runtime built here disables nothing.
test("an account that may not end auto-merge sees that it is on, and no more", () => {
  const { secondary } = build({ mergeCapability: merging });
  expect(secondary.find(({ id }) => id === "disable-pr-auto-merge")).toMatchObject({
    label: "autoMerge.enabled",
    disabled: true,
  });
});
