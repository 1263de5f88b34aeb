import type { CheckoutDiffCompare, ShownCheckout } from "../../protocol/checkout-records.ts";
import type { ClientCore } from "../client-core.ts";
import type { FieldsOf, PayloadOf } from "../message-types.ts";
import type { ObserveOptions } from "../subscriptions/connection-subscriptions.ts";
import { createAsk } from "./ask.ts";

/** Hooks of a repository can run its tests, and remotes take their time. */
const HOOKS_TIMEOUT_MS = 300_000;

/** What git knows of a directory, and what it can be told to do there. A refused action is in the answer's `error`. */
export function checkoutOperations({ requests, subscriptions }: ClientCore) {
  const ask = createAsk(requests);
  const statusInFlight = new Map<string, Promise<PayloadOf<"checkout_status_response">>>();

  return {
    /** Callers that ask for the same directory at the same time share one answer, unless they name their request. */
    async getCheckoutStatus(cwd: string, { requestId }: { requestId?: string } = {}) {
      const shared = requestId === undefined ? statusInFlight.get(cwd) : undefined;
      if (shared) return shared;
      const status = ask({ type: "checkout_status_request", cwd }, requestId);
      if (requestId === undefined) {
        const forget = () => statusInFlight.delete(cwd);
        statusInFlight.set(cwd, status);
        status.then(forget, forget);
      }
      return status;
    },

    normalizeCheckoutDiffCompare,
    getCheckoutDiff: (cwd: string, compare: CheckoutDiffCompare, requestId?: string) =>
      ask({ type: "checkout.diff.get.request", cwd, compare: normalizeCheckoutDiffCompare(compare) }, requestId),
    /** Every snapshot and every update carries the whole diff. */
    observeCheckoutDiff(cwd: string, compare: CheckoutDiffCompare, options?: ObserveOptions) {
      const request = { type: "subscribe_checkout_diff_request" as const, cwd };
      return subscriptions.observe(
        "subscribe_checkout_diff_response",
        { ...request, compare: normalizeCheckoutDiffCompare(compare) },
        options,
      );
    },

    checkoutCommit: (cwd: string, commit: FieldsOf<"checkout_commit_request", "cwd">, requestId?: string) =>
      ask({ type: "checkout_commit_request", ...commit, cwd }, requestId, HOOKS_TIMEOUT_MS),
    checkoutMerge: (cwd: string, merge: FieldsOf<"checkout_merge_request", "cwd">, requestId?: string) =>
      ask({ type: "checkout_merge_request", ...merge, cwd }, requestId, HOOKS_TIMEOUT_MS),
    checkoutMergeFromBase: (
      cwd: string,
      merge: FieldsOf<"checkout_merge_from_base_request", "cwd">,
      requestId?: string,
    ) => ask({ type: "checkout_merge_from_base_request", ...merge, cwd }, requestId, HOOKS_TIMEOUT_MS),
    checkoutPull: (cwd: string, requestId?: string, shown?: ShownCheckout) =>
      ask({ type: "checkout_pull_request", cwd, shown }, requestId, HOOKS_TIMEOUT_MS),
    checkoutPush: (cwd: string, requestId?: string, shown?: ShownCheckout) =>
      ask({ type: "checkout_push_request", cwd, shown }, requestId, HOOKS_TIMEOUT_MS),
    checkoutRefresh: (cwd: string, requestId?: string) =>
      ask({ type: "checkout.refresh.request", cwd }, requestId, HOOKS_TIMEOUT_MS),
    checkoutDiscardChanges: (cwd: string, choice: FieldsOf<"checkout.discard_changes.request", "cwd">) =>
      ask({ type: "checkout.discard_changes.request", ...choice, cwd }),

    /** The commits since the base; fails with the daemon's reason. */
    async listCheckoutCommits(cwd: string, requestId?: string) {
      const { baseRef, commits, error } = await ask({ type: "checkout.commits.list.request", cwd }, requestId);
      if (error) throw new Error(error.message);
      return { baseRef, commits };
    },
    /** What a commit did to one file; fails with the daemon's reason. */
    async getCommitFileDiff(cwd: string, sha: string, path: string, requestId?: string) {
      const { file, error } = await ask({ type: "checkout.commits.file_diff.request", cwd, sha, path }, requestId);
      if (error) throw new Error(error.message);
      return { file };
    },

    checkoutSwitchBranch: (cwd: string, branch: string, requestId?: string, shown?: ShownCheckout) =>
      ask({ type: "checkout_switch_branch_request", cwd, shown, branch }, requestId, HOOKS_TIMEOUT_MS),
    /** Gives the current branch another name. */
    renameBranch: ({ cwd, branch, requestId }: { cwd: string; branch: string; requestId?: string }) =>
      ask({ type: "checkout.rename_branch.request", cwd, branch }, requestId),
    validateBranch: (branch: FieldsOf<"validate_branch_request">, requestId?: string) =>
      ask({ type: "validate_branch_request", ...branch }, requestId),
    getBranchSuggestions: (search: FieldsOf<"branch_suggestions_request">, requestId?: string) =>
      ask({ type: "branch_suggestions_request", ...search }, requestId),

    stashSave: (cwd: string, stash: FieldsOf<"stash_save_request", "cwd"> = {}, requestId?: string) =>
      ask({ type: "stash_save_request", ...stash, cwd }, requestId),
    stashPop: (cwd: string, stashIndex: number, requestId?: string, shown?: ShownCheckout) =>
      ask({ type: "stash_pop_request", cwd, shown, stashIndex }, requestId),
    stashList: (cwd: string, { ruvakOnly }: { ruvakOnly?: boolean } = {}, requestId?: string) =>
      ask({ type: "stash_list_request", cwd, ruvakOnly }, requestId),
  };
}

/** The same comparison in one form only: without what it does not need, and without what is not set. */
export function normalizeCheckoutDiffCompare(compare: CheckoutDiffCompare): CheckoutDiffCompare {
  const whitespace = compare.ignoreWhitespace === true ? { ignoreWhitespace: true } : {};
  if (compare.mode === "uncommitted") return { mode: "uncommitted", ...whitespace };
  const baseRef = compare.baseRef?.trim();
  return { mode: "base", ...(baseRef ? { baseRef } : {}), ...whitespace };
}
