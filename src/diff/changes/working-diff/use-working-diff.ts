import { toErrorMessage } from "@/base/error-message";
import { useCheckoutStatusQuery } from "@/host-runtime/checkout/use-checkout-status";
import { useCanAskHost, useHostQuery } from "@/host-runtime/use-host-query";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import type { CheckoutDiffFile, CheckoutError } from "@/protocol/checkout-records";
import type { CheckoutStatus } from "@/replica/checkout/checkout-status";
import { useWorkingDiffComparison } from "@/replica/checkout/use-working-diff-comparison";
import type { WorkingDiffComparison } from "@/replica/checkout/working-diff-comparison";
import {
  buildReviewAttachmentSnapshot,
  type ReviewWorkspaceAttachment,
} from "@/session/reviews/build-review-attachment";
import { buildReviewDraftKey } from "@/session/reviews/review-draft-key";
import type { DiffLayout } from "../../model/diff-look";
import type { ReviewActions } from "../../reviews/review-actions";
import { useInlineReviewController } from "../../reviews/use-inline-review-controller";
import { useReviewComments } from "../../reviews/use-review-comments";
import { useStrayComments } from "../../reviews/use-stray-comments";
import { checkoutDiffQuery, deriveCheckoutDiffResult } from "./checkout-diff";

interface Props {
  serverId: string;
  workspaceId?: string | null | undefined;
  cwd: string;
  ignoreWhitespace: boolean;
  layout: DiffLayout;
  /** False: the host is asked for no more changes, and what is known stays. */
  enabled: boolean;
}

export interface WorkingDiff {
  /** Null until it is known. */
  status: CheckoutStatus | null;
  isStatusLoading: boolean;
  isGit: boolean;
  /** For sure: not while that could not be found out. */
  notGit: boolean;
  statusErrorMessage: string | null;
  baseRef: string | undefined;
  /** Null while no branch is checked out. */
  currentBranchName: string | null;
  diffMode: WorkingDiffComparison;
  selectUncommitted: () => void;
  selectBase: () => void;
  files: CheckoutDiffFile[];
  diffPayloadError: CheckoutError | null;
  diffTooLarge: boolean;
  isDiffLoading: boolean;
  /** There is nobody to load it from. */
  isHostAway: boolean;
  reviewActions: ReviewActions;
  /** Null without comments on this diff. */
  reviewAttachment: ReviewWorkspaceAttachment | null;
}

/** What differs in a checkout: from its last commit, or from the branch that it is to go into. */
export function useWorkingDiff({ serverId, workspaceId, cwd, ignoreWhitespace, layout, enabled }: Props): WorkingDiff {
  const { status, isLoading: isStatusLoading, error } = useCheckoutStatusQuery({ serverId, cwd });
  const git = status?.isGit ? status : null;
  const checkout = { serverId, workspaceId, cwd, isDirty: git?.isDirty ?? false };
  const { comparison: diffMode, isChosen: isComparisonChosen, selectComparison } = useWorkingDiffComparison(checkout);
  const canAsk = useCanAskHost(serverId);
  const isConnected = useHostRuntimeIsConnected(serverId);
  const baseRef = git?.baseRef ?? undefined;
  const isAsked = enabled && canAsk && git !== null && cwd !== "";
  const comparison = { serverId, cwd, mode: diffMode, baseRef, ignoreWhitespace, enabled: isAsked };
  const { data } = useHostQuery(serverId, checkoutDiffQuery(comparison));
  const { files, payloadError, diffTooLarge, isLoading } = deriveCheckoutDiffResult(data);
  const reviewDraftKey = buildReviewDraftKey({ serverId, workspaceId, cwd, mode: diffMode, baseRef, ignoreWhitespace });
  const review = { reviewDraftKey, diffFiles: files, isComparisonChosen };
  useStrayComments({ ...review, enabled: git !== null });
  const reviewActions = useInlineReviewController({ ...review, layout });
  const comments = useReviewComments(reviewDraftKey);
  const branch = status?.currentBranch;
  return {
    status,
    isStatusLoading,
    isGit: git !== null,
    notGit: status?.isGit === false && !status.error,
    statusErrorMessage: status?.error?.message ?? (error && toErrorMessage(error)),
    baseRef,
    currentBranchName: !branch || branch === "HEAD" ? null : branch,
    diffMode,
    selectUncommitted: () => selectComparison("uncommitted"),
    selectBase: () => selectComparison("base"),
    files,
    diffPayloadError: payloadError,
    diffTooLarge,
    isDiffLoading: isLoading,
    isHostAway: !isConnected,
    reviewActions,
    reviewAttachment: buildReviewAttachmentSnapshot({ ...review, cwd, mode: diffMode, baseRef, comments }),
  };
}
