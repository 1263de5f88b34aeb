/*
 * Turns what the host reports of a checkout and what the forge reports of its change request into
 * the flat input from which git actions are chosen. The base ref is shortened first, because the
 * result serves both as a label and as the name the current branch is compared with. A separate
 * helper picks the text for the current branch, with translated fallbacks. Nothing is kept between
 * calls.
 */
import type { TFunction } from "i18next";
import type { CheckoutPrStatusState } from "@/host-runtime/checkout/use-checkout-pr-status";
import type { CheckoutStatus, GitCheckoutStatus } from "@/replica/checkout/checkout-status";
import { deriveMergeCapability } from "../forge/forge-facts";
import { getForgePresentation } from "../forge/forge-presentation";
import { narrowPullRequestState, type GitActionsInput, type ShipDefault } from "./git-action-model";

/** The remote that everybody has needs no mention. */
export function formatBaseRefLabel(baseRef: string | null, t: TFunction): string {
  // A null or empty base ref gives a translated text in place of a name.
  if (!baseRef) return t("workspace.git.diff.base");
  // The order matters: "refs/remotes/origin/main" becomes "origin/main" and only then "main",
  // since the last pattern matches at the start alone.
  return baseRef
    .replace(/^refs\/(heads|remotes)\//, "")
    .trim()
    .replace(/^origin\//, "");
}

export function resolveBranchLabel(status: CheckoutStatus | null, t: TFunction): string {
  // A branch reported as "HEAD" names no branch, so it falls through to the texts below.
  if (status?.currentBranch && status.currentBranch !== "HEAD") return status.currentBranch;
  // Needs an explicit isGit of false without an error. A null status or a failed one reads as an
  // unknown branch.
  const isElsewhere = status?.isGit === false && !status.error;
  return t(isElsewhere ? "workspace.git.diff.notRepository" : "workspace.git.diff.branchUnknown");
}

interface Known {
  git: GitCheckoutStatus;
  pullRequest: Pick<CheckoutPrStatusState, "status" | "forge" | "githubFeaturesEnabled">;
  autoMergeActionsEnabled: boolean;
  /** The branch has just been merged from here, whatever the forge says by now. */
  hasJustMerged: boolean;
  shipDefault: ShipDefault;
}

/** What the host and the forge say of a checkout, as the choice of actions needs it. */
export function describeCheckout(known: Known, t: TFunction): GitActionsInput {
  const { git, pullRequest, autoMergeActionsEnabled, hasJustMerged, shipDefault } = known;
  const { status } = pullRequest;
  // Also decides isOnBaseBranch below: base "refs/remotes/origin/main" and current branch "main"
  // match only because the prefixes are gone.
  const baseRefLabel = formatBaseRefLabel(git.baseRef, t);
  return {
    forgeFeaturesEnabled: pullRequest.githubFeaturesEnabled,
    forge: getForgePresentation(pullRequest.forge),
    autoMergeActionsEnabled,
    hasPullRequest: Boolean(status?.url),
    pullRequestUrl: status?.url || null,
    pullRequestState: narrowPullRequestState(status?.state),
    pullRequestIsDraft: status?.isDraft ?? false,
    pullRequestIsMerged: status?.isMerged ?? false,
    pullRequestMergeable: status?.mergeable ?? "UNKNOWN",
    mergeCapability: status && deriveMergeCapability(status),
    hasRemote: git.hasRemote,
    isRuvakOwnedWorktree: git.isRuvakOwnedWorktree,
    isOnBaseBranch: git.currentBranch === baseRefLabel,
    hasUncommittedChanges: git.isDirty,
    baseRefAvailable: Boolean(git.baseRef),
    baseRefLabel,
    aheadCount: git.aheadBehind?.ahead ?? 0,
    behindBaseCount: git.aheadBehind?.behind ?? 0,
    aheadOfOrigin: git.aheadOfOrigin,
    behindOfOrigin: git.behindOfOrigin,
    shouldPromoteArchive: !git.isDirty && (hasJustMerged || Boolean(status?.isMerged)),
    shipDefault,
  };
}
