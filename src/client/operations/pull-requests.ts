import type { ShownCheckout } from "../../protocol/checkout-records.ts";
import type { MergeMethod } from "../../protocol/pull-request-messages.ts";
import type { ClientCore } from "../client-core.ts";
import type { FieldsOf } from "../message-types.ts";
import { createAsk } from "./ask.ts";

type CheckRun = FieldsOf<"checkout.forge.get_check_details.request">;
type Search = FieldsOf<"forge.search.request">;

const SEARCH_TIMEOUT_MS = 15_000;
/** A repository's hooks can run its tests when the branch is pushed, and a slow forge is asked several times. */
const CHANGE_TIMEOUT_MS = 300_000;

/**
 * What the repository's forge holds. Where there is a "forge" and a "GitHub" form, the host's features say which one it
 * knows, and the caller chooses.
 */
export function pullRequestOperations({ requests }: ClientCore) {
  const ask = createAsk(requests);

  return {
    checkoutPrStatus: (cwd: string, requestId?: string) => ask({ type: "checkout_pr_status_request", cwd }, requestId),
    checkoutPrCreate: (cwd: string, draft: FieldsOf<"checkout_pr_create_request", "cwd">, requestId?: string) =>
      ask({ type: "checkout_pr_create_request", ...draft, cwd }, requestId, CHANGE_TIMEOUT_MS),
    checkoutPrMerge: (cwd: string, { method, shown }: Merge, requestId?: string) =>
      ask({ type: "checkout_pr_merge_request", cwd, shown, mergeMethod: method }, requestId, CHANGE_TIMEOUT_MS),

    checkoutForgeSetAutoMerge: (cwd: string, change: AutoMerge, requestId?: string) =>
      ask(
        { type: "checkout.forge.set_auto_merge.request", cwd, ...autoMergeFields(change) },
        requestId,
        CHANGE_TIMEOUT_MS,
      ),
    checkoutGithubSetAutoMerge: (cwd: string, change: AutoMerge, requestId?: string) =>
      ask(
        { type: "checkout.github.set_auto_merge.request", cwd, ...autoMergeFields(change) },
        requestId,
        CHANGE_TIMEOUT_MS,
      ),

    checkoutForgeGetCheckDetails: (check: CheckRun, requestId?: string) =>
      ask({ type: "checkout.forge.get_check_details.request", ...check }, requestId),
    checkoutGithubGetCheckDetails: (check: CheckRun, requestId?: string) =>
      ask({ type: "checkout.github.get_check_details.request", ...check, changeRequestNumber: undefined }, requestId),

    /** A daemon too old for this answers with the error code "unknown_schema". */
    pullRequestTimeline: (pullRequest: FieldsOf<"pull_request_timeline_request">, requestId?: string) =>
      ask({ type: "pull_request_timeline_request", ...pullRequest }, requestId),

    /** The hits are not validated. */
    searchForge: (search: Search, requestId?: string) =>
      ask({ type: "forge.search.request", ...search }, requestId, SEARCH_TIMEOUT_MS),
    searchGitHub: (search: Search, requestId?: string) => ask({ type: "github_search_request", ...search }, requestId),
  };
}

interface Merge {
  method: MergeMethod;
  shown?: ShownCheckout | undefined;
}
interface AutoMerge extends Partial<Merge> {
  enabled: boolean;
}

function autoMergeFields({ enabled, method, shown }: AutoMerge) {
  return { shown, enabled, mergeMethod: enabled ? method : undefined };
}
