import { z } from "zod";
import {
  CheckoutCommitEntrySchema,
  CheckoutDiffCompareSchema,
  CheckoutDiffFileSchema,
  CheckoutDiffPayloadSchema,
  CheckoutErrorSchema,
  CheckoutPrStatusPayloadSchema,
  CheckoutStatusPayloadSchema,
  ShownCheckoutSchema,
  StashEntrySchema,
} from "./checkout-records.ts";
import { envelope, request, response } from "./message.ts";

const cwd = z.string();
/** Of what changes a checkout. */
const place = { cwd, shown: ShownCheckoutSchema.optional() };
const error = CheckoutErrorSchema.nullable();

/** The answer to whatever changes a checkout and has nothing more to say. */
function actionResponse<const Type extends string>(type: Type) {
  return response(type, { cwd, success: z.boolean(), error });
}

// Status

export const CheckoutStatusRequestSchema = request("checkout_status_request", { cwd });
export const CheckoutStatusResponseSchema = envelope("checkout_status_response", CheckoutStatusPayloadSchema);

/** The whole new state, with the pull request's when that changed too. */
export const CheckoutStatusUpdateSchema = envelope(
  "checkout_status_update",
  z.intersection(
    CheckoutStatusPayloadSchema,
    z.object({ subscriptionId: z.string().optional(), prStatus: CheckoutPrStatusPayloadSchema.optional() }),
  ),
);

export const CheckoutPrStatusRequestSchema = request("checkout_pr_status_request", { cwd });
export const CheckoutPrStatusResponseSchema = envelope("checkout_pr_status_response", CheckoutPrStatusPayloadSchema);

// Working diff: every answer and push carries all of it.

export const SubscribeCheckoutDiffRequestSchema = request("subscribe_checkout_diff_request", {
  /** Chosen by the client for older daemons only. */
  subscriptionId: z.string().optional(),
  cwd,
  compare: CheckoutDiffCompareSchema,
});
export const SubscribeCheckoutDiffResponseSchema = response(
  "subscribe_checkout_diff_response",
  CheckoutDiffPayloadSchema.shape,
);
export const CheckoutDiffUpdateSchema = envelope("checkout_diff_update", CheckoutDiffPayloadSchema);

/** Is not answered. */
export const UnsubscribeCheckoutDiffRequestSchema = z.object({
  type: z.literal("unsubscribe_checkout_diff_request"),
  subscriptionId: z.string(),
});

export const CheckoutDiffGetRequestSchema = request("checkout.diff.get.request", {
  cwd,
  compare: CheckoutDiffCompareSchema,
});
export const CheckoutDiffGetResponseSchema = response(
  "checkout.diff.get.response",
  CheckoutDiffPayloadSchema.omit({ subscriptionId: true }).shape,
);

// Actions

export const CheckoutCommitRequestSchema = request("checkout_commit_request", {
  ...place,
  message: z.string().optional(),
  addAll: z.boolean().optional(),
});
export const CheckoutCommitResponseSchema = actionResponse("checkout_commit_response");

export const CheckoutMergeRequestSchema = request("checkout_merge_request", {
  ...place,
  /** The branch to merge into. */
  baseRef: z.string().optional(),
  strategy: z.enum(["merge", "squash"]).optional(),
  requireCleanTarget: z.boolean().optional(),
});
export const CheckoutMergeResponseSchema = actionResponse("checkout_merge_response");

export const CheckoutMergeFromBaseRequestSchema = request("checkout_merge_from_base_request", {
  ...place,
  baseRef: z.string().optional(),
  requireCleanTarget: z.boolean().optional(),
});
export const CheckoutMergeFromBaseResponseSchema = actionResponse("checkout_merge_from_base_response");

export const CheckoutPullRequestSchema = request("checkout_pull_request", place);
export const CheckoutPullResponseSchema = actionResponse("checkout_pull_response");

export const CheckoutPushRequestSchema = request("checkout_push_request", place);
export const CheckoutPushResponseSchema = actionResponse("checkout_push_response");

export const CheckoutRefreshRequestSchema = request("checkout.refresh.request", { cwd });
export const CheckoutRefreshResponseSchema = actionResponse("checkout.refresh.response");

export const CheckoutDiscardChangesRequestSchema = request("checkout.discard_changes.request", {
  cwd,
  paths: z.array(z.string()).min(1),
  /** The `contentId` of each changed file that was shown there: nothing else is discarded. Older hosts ignore it. */
  contentIds: z.record(z.string(), z.string()).optional(),
});
export const CheckoutDiscardChangesResponseSchema = actionResponse("checkout.discard_changes.response");

// Commits

export const CheckoutCommitsListRequestSchema = request("checkout.commits.list.request", { cwd });
export const CheckoutCommitsListResponseSchema = response("checkout.commits.list.response", {
  cwd,
  baseRef: z.string().nullable(),
  commits: z.array(CheckoutCommitEntrySchema),
  error,
});

export const CheckoutCommitFileDiffRequestSchema = request("checkout.commits.file_diff.request", {
  cwd,
  sha: z.string(),
  path: z.string(),
});
export const CheckoutCommitFileDiffResponseSchema = response("checkout.commits.file_diff.response", {
  cwd,
  sha: z.string(),
  path: z.string(),
  file: CheckoutDiffFileSchema.nullable(),
  error,
});

// Branches

export const CheckoutSwitchBranchRequestSchema = request("checkout_switch_branch_request", {
  ...place,
  branch: z.string(),
});
export const CheckoutSwitchBranchResponseSchema = response("checkout_switch_branch_response", {
  cwd,
  success: z.boolean(),
  branch: z.string(),
  source: z.enum(["local", "remote"]).optional(),
  /** Says "uncommitted" in its message when uncommitted changes are in the way. */
  error,
});

export const CheckoutRenameBranchRequestSchema = request("checkout.rename_branch.request", {
  cwd,
  /** The new name of the current branch. */
  branch: z.string(),
});
export const CheckoutRenameBranchResponseSchema = response("checkout.rename_branch.response", {
  success: z.boolean(),
  cwd,
  currentBranch: z.string().nullable(),
  error,
});

export const ValidateBranchRequestSchema = request("validate_branch_request", { cwd, branchName: z.string() });
export const ValidateBranchResponseSchema = response("validate_branch_response", {
  exists: z.boolean(),
  resolvedRef: z.string().nullable(),
  isRemote: z.boolean(),
  error: z.string().nullable(),
});

export const BranchSuggestionsRequestSchema = request("branch_suggestions_request", {
  cwd,
  query: z.string().optional(),
  limit: z.int().min(1).max(200).optional(),
});
export const BranchSuggestionsResponseSchema = response("branch_suggestions_response", {
  branches: z.array(z.string()),
  branchDetails: z
    .array(
      z.object({
        name: z.string(),
        committerDate: z.number(),
        hasLocal: z.boolean().optional(),
        hasRemote: z.boolean().optional(),
        localAhead: z.int().nonnegative().optional(),
        localBehind: z.int().nonnegative().optional(),
      }),
    )
    .optional(),
  error: z.string().nullable(),
});

// Stashes

export const StashSaveRequestSchema = request("stash_save_request", { ...place, branch: z.string().optional() });
export const StashSaveResponseSchema = actionResponse("stash_save_response");

export const StashPopRequestSchema = request("stash_pop_request", { ...place, stashIndex: z.int().nonnegative() });
export const StashPopResponseSchema = actionResponse("stash_pop_response");

export const StashListRequestSchema = request("stash_list_request", { cwd, ruvakOnly: z.boolean().optional() });
export const StashListResponseSchema = response("stash_list_response", {
  cwd,
  entries: z.array(StashEntrySchema),
  error,
});

export const checkoutInboundMessages = [
  CheckoutStatusRequestSchema,
  CheckoutPrStatusRequestSchema,
  SubscribeCheckoutDiffRequestSchema,
  UnsubscribeCheckoutDiffRequestSchema,
  CheckoutDiffGetRequestSchema,
  CheckoutCommitRequestSchema,
  CheckoutMergeRequestSchema,
  CheckoutMergeFromBaseRequestSchema,
  CheckoutPullRequestSchema,
  CheckoutPushRequestSchema,
  CheckoutRefreshRequestSchema,
  CheckoutDiscardChangesRequestSchema,
  CheckoutCommitsListRequestSchema,
  CheckoutCommitFileDiffRequestSchema,
  CheckoutSwitchBranchRequestSchema,
  CheckoutRenameBranchRequestSchema,
  ValidateBranchRequestSchema,
  BranchSuggestionsRequestSchema,
  StashSaveRequestSchema,
  StashPopRequestSchema,
  StashListRequestSchema,
] as const;

export const checkoutOutboundMessages = [
  CheckoutStatusResponseSchema,
  CheckoutStatusUpdateSchema,
  CheckoutPrStatusResponseSchema,
  SubscribeCheckoutDiffResponseSchema,
  CheckoutDiffUpdateSchema,
  CheckoutDiffGetResponseSchema,
  CheckoutCommitResponseSchema,
  CheckoutMergeResponseSchema,
  CheckoutMergeFromBaseResponseSchema,
  CheckoutPullResponseSchema,
  CheckoutPushResponseSchema,
  CheckoutRefreshResponseSchema,
  CheckoutDiscardChangesResponseSchema,
  CheckoutCommitsListResponseSchema,
  CheckoutCommitFileDiffResponseSchema,
  CheckoutSwitchBranchResponseSchema,
  CheckoutRenameBranchResponseSchema,
  ValidateBranchResponseSchema,
  BranchSuggestionsResponseSchema,
  StashSaveResponseSchema,
  StashPopResponseSchema,
  StashListResponseSchema,
] as const;
