import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useLayoutEffect, useState } from "react";
import { toErrorMessage } from "@/base/error-message";
import { useStoreWhileActive } from "@/device/panel-activity";
import { useCheckoutStatusQuery } from "@/host-runtime/checkout/use-checkout-status";
import { useCanAskHost, useHostQuery } from "@/host-runtime/use-host-query";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import type { CheckoutDiffFile, CheckoutError } from "@/protocol/checkout-records";
import type { CheckoutStatus } from "@/replica/checkout/checkout-status";
import { useWorkingDiffComparison } from "@/replica/checkout/use-working-diff-comparison";
import type { WorkingDiffComparison } from "@/replica/checkout/working-diff-comparison";
import { checkoutStatusQueryKey } from "@/replica/server-data/query-keys";
import type { CheckoutDiff } from "@/replica/server-data/share-diff";
import {
  buildReviewAttachmentSnapshot,
  type ReviewWorkspaceAttachment,
} from "@/session/reviews/build-review-attachment";
import { buildReviewDraftKey, getReviewPlace } from "@/session/reviews/review-draft-key";
import { useRetainedPanelActive } from "@/ui/retained-panel";
import type { DiffLayout } from "../../model/diff-look";
import type { ReviewActions } from "../../reviews/review-actions";
import { useInlineReviewController } from "../../reviews/use-inline-review-controller";
import { useReviewComments } from "../../reviews/use-review-comments";
import { useStrayComments } from "../../reviews/use-stray-comments";
import { nameFocusRequest, type DiffPlace } from "../../surface/diff-place";
import type { ChangesFocusRequest } from "../changes-notices";
import { checkoutDiffQuery, deriveCheckoutDiffResult } from "./checkout-diff";
import { createDiffReader, followShownDiff } from "./diff-reader";
import { hasNoFilesLeft, resolveShownDiff, type Comparison } from "./shown-diff";
import { holdWrittenLine, joinShownDiff, replaceShownDiff, selectSharedDiff, shownDiffs } from "./shown-diffs";

interface Props {
  serverId: string;
  workspaceId?: string | null | undefined;
  cwd: string;
  ignoreWhitespace: boolean;
  layout: DiffLayout;
  /** False for who only lists the files. */
  showsLines: boolean;
  /** A file that the person has asked for. */
  focus: ChangesFocusRequest | null;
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
  /** Of the diff that is shown. Another one that is due may still be loading. */
  diffMode: WorkingDiffComparison;
  selectUncommitted: () => void;
  selectBase: () => void;
  files: CheckoutDiffFile[];
  /** Where the reader is in them. */
  place: DiffPlace;
  diffPayloadError: CheckoutError | null;
  diffTooLarge: boolean;
  isDiffLoading: boolean;
  /** The host is out of reach, so nothing can be loaded. */
  isHostAway: boolean;
  reviewActions: ReviewActions;
  /** Null without comments on this diff. */
  reviewAttachment: ReviewWorkspaceAttachment | null;
}

const noFiles: CheckoutDiffFile[] = [];

/** What differs in a checkout: from its last commit, or from the branch that it is to go into. */
export function useWorkingDiff({
  serverId,
  workspaceId,
  cwd,
  ignoreWhitespace,
  layout,
  showsLines,
  focus,
  enabled,
}: Props): WorkingDiff {
  const { status, isLoading: isStatusLoading, error } = useCheckoutStatusQuery({ serverId, cwd });
  const git = status?.isGit ? status : null;
  const isDirty = git?.isDirty ?? false;
  const choice = useWorkingDiffComparison({ serverId, workspaceId, cwd, isDirty });
  const canAsk = useCanAskHost(serverId);
  const isConnected = useHostRuntimeIsConnected(serverId);
  const baseRef = git?.baseRef ?? undefined;
  const compare = (mode: WorkingDiffComparison) => {
    const compared = { mode, baseRef, ignoreWhitespace };
    return { ...compared, reviewDraftKey: buildReviewDraftKey({ serverId, workspaceId, cwd, ...compared }) };
  };
  const [uncommitted, committed] = [compare("uncommitted"), compare("base")];
  const place = getReviewPlace(committed.reviewDraftKey);
  const shared = useStoreWhileActive(shownDiffs, (diffs) => selectSharedDiff(diffs, place));
  // Whoever comes back finds what they have commented on, as if they had stayed.
  const isCommented = useIsCommented(committed);
  const isOtherCommented = useIsCommented(uncommitted);
  const isCommittedFirst = isCommented && !isOtherCommented && !choice.isChosen && !shared.shown?.diff;
  const wanted = isCommittedFirst || choice.comparison === "base" ? committed : uncommitted;
  const isAsked = { serverId, cwd, enabled: enabled && canAsk && git !== null && cwd !== "" };
  const { data: wantedDiff } = useHostQuery(serverId, checkoutDiffQuery({ ...wanted, ...isAsked }));
  const shown = shared.shown ?? { comparison: wanted, diff: wantedDiff };
  const { data: diff } = useHostQuery(serverId, checkoutDiffQuery({ ...shown.comparison, ...isAsked }));
  const isEmptied = isDirty && shown.comparison.mode === "uncommitted" && hasNoFilesLeft(shown, diff);
  const isInDoubt = useStatusDoubt({ serverId, cwd }, isEmptied ? diff : undefined);

  const { mode: diffMode, reviewDraftKey } = shown.comparison;
  const { files, payloadError, diffTooLarge, isLoading } = deriveCheckoutDiffResult(shown.diff);
  const review = { reviewDraftKey, diffFiles: files, isComparisonChosen: choice.isChosen };
  // A diff that could not be read says nothing of where lines have gone.
  const isRead = !isLoading && !payloadError && !diffTooLarge;
  useStrayComments({ ...review, enabled: git !== null && isRead });
  const reviewActions = useInlineReviewController({
    ...review,
    // Where no lines are shown, all comments stand together.
    diffFiles: isRead ? files : noFiles,
    layout,
    showsLines,
  });
  const comments = useReviewComments(reviewDraftKey);
  const [known, setReader] = useState(() => createDiffReader(shown));
  const doings = { isChosen: choice.isChosen, isWriting: reviewActions.unsaved !== undefined };
  const reader = followShownDiff(known, shown, doings);
  if (reader !== known) setReader(reader);

  const isActive = useRetainedPanelActive();
  const isFocusServed = !focus || reader.places[diffMode].hasServed(nameFocusRequest(focus.path, focus.revision));
  const next = resolveShownDiff(shown, {
    diff,
    wanted,
    wantedDiff,
    isChosen: choice.isChosen,
    isInDoubt,
    askedPath: isFocusServed ? undefined : focus.path,
    writtenLines: shared.writtenLines,
    commentedLines: comments,
  });
  const writtenLine = reviewActions.unsaved?.line;
  useLayoutEffect(() => joinShownDiff(place), [place]);
  useLayoutEffect(() => (writtenLine ? holdWrittenLine(place, writtenLine) : undefined), [place, writtenLine]);
  useLayoutEffect(() => {
    // A hidden view has not heard all news.
    if (isActive) replaceShownDiff(place, shared.shown, next);
  }, [isActive, place, shared.shown, next]);
  const branch = status?.currentBranch;
  return {
    status,
    isStatusLoading,
    isGit: git !== null,
    notGit: status?.isGit === false && !status.error,
    // When the host only fails to tell it again, what is known stays.
    statusErrorMessage: status ? (status.error?.message ?? null) : error && toErrorMessage(error),
    baseRef,
    currentBranchName: !branch || branch === "HEAD" ? null : branch,
    diffMode,
    selectUncommitted: () => choice.selectComparison("uncommitted"),
    selectBase: () => choice.selectComparison("base"),
    files,
    place: reader.places[diffMode],
    diffPayloadError: payloadError,
    diffTooLarge,
    isDiffLoading: isLoading,
    isHostAway: !isConnected,
    reviewActions,
    reviewAttachment: buildReviewAttachmentSnapshot({
      ...review,
      cwd,
      mode: diffMode,
      baseRef: shown.comparison.baseRef,
      comments,
    }),
  };
}

/** Whether there are comments on lines that the comparison had when it was shown last. */
const useIsCommented = ({ reviewDraftKey }: Comparison): boolean =>
  useReviewComments(reviewDraftKey).some(({ seen }) => !seen?.isGone);

/**
 * True for a diff that has lost all its files, until the host has been asked for the state of the checkout. A host
 * may send the empty diff before it says that the checkout is clean, and only the latter tells that another
 * comparison is due.
 */
function useStatusDoubt({ serverId, cwd }: { serverId: string; cwd: string }, emptied: CheckoutDiff | undefined) {
  const queryClient = useQueryClient();
  const [settled, setSettled] = useState<CheckoutDiff>();
  useEffect(() => {
    if (!emptied) return;
    let isOver = false;
    const asked = queryClient.refetchQueries({ queryKey: checkoutStatusQueryKey(serverId, cwd) });
    void asked.then(() => !isOver && setSettled(emptied));
    return () => {
      isOver = true;
    };
  }, [queryClient, serverId, cwd, emptied]);
  return emptied !== undefined && emptied !== settled;
}
