import type { QueryClient, QueryKey } from "@tanstack/query-core";
import { dequal } from "dequal";
import type { MessageOf, PayloadOf } from "@/client/message-types";
import type { CheckoutPrStatusPayload } from "@/protocol/checkout-records";
import { parseForgeAuthState } from "@/protocol/forge";
import { expireWorkingDiffComparisons } from "../checkout/working-diff-comparison";
import { invalidatePrPaneTimelineForCheckout, resetDraftAgentCommandsForCheckout } from "./invalidate-checkout";
import { checkoutCommitsQueryKey, checkoutPrStatusQueryKey, checkoutStatusQueryKey } from "./query-keys";

/** Older hosts only say whether the forge can be used. */
export function normalizeCheckoutPrStatusPayload<Payload extends CheckoutPrStatusPayload>(payload: Payload) {
  const fallback = payload.githubFeaturesEnabled ? "authenticated" : "unauthenticated";
  return { ...payload, authState: parseForgeAuthState(payload.authState) ?? fallback };
}

const withoutRequestId = (status: CheckoutPrStatusPayload) => ({ ...status, requestId: undefined });

/**
 * What was only told is still asked for when it is first shown: by that the host learns who looks, and asks the remote and
 * the forge more often.
 */
function putWhatWasTold(queryClient: QueryClient, queryKey: QueryKey, told: unknown): void {
  const isYetToBeAsked = queryClient.getQueryState(queryKey)?.isInvalidated ?? true;
  queryClient.setQueryData(queryKey, told);
  if (isYetToBeAsked) void queryClient.invalidateQueries({ queryKey, exact: true, refetchType: "none" });
}

/** Puts what a host tells of a checkout in the place of what was asked before, and has what follows from it asked anew. */
export function applyCheckoutStatusUpdateFromEvent({
  queryClient,
  serverId,
  message: { payload },
}: {
  queryClient: QueryClient;
  serverId: string;
  message: MessageOf<"checkout_status_update">;
}): void {
  const { cwd, currentBranch } = payload;
  const prStatus = payload.prStatus && normalizeCheckoutPrStatusPayload(payload.prStatus);
  const statusKey = checkoutStatusQueryKey(serverId, cwd);
  const before = queryClient.getQueryData<PayloadOf<"checkout_status_update">>(statusKey);
  putWhatWasTold(queryClient, statusKey, prStatus ? { ...payload, prStatus } : payload);
  if (before?.currentBranch !== currentBranch) void resetDraftAgentCommandsForCheckout(queryClient, { serverId, cwd });
  void queryClient.invalidateQueries({ queryKey: checkoutCommitsQueryKey(serverId, cwd) });
  expireWorkingDiffComparisons({ serverId, cwd, isDirty: payload.isDirty === true });
  if (!prStatus) return;

  const prKey = checkoutPrStatusQueryKey(serverId, prStatus.cwd);
  const prBefore = queryClient.getQueryData<CheckoutPrStatusPayload>(prKey);
  putWhatWasTold(queryClient, prKey, prStatus);
  if (prBefore && dequal(withoutRequestId(prBefore), withoutRequestId(prStatus))) return;
  void invalidatePrPaneTimelineForCheckout(queryClient, { serverId, cwd: prStatus.cwd });
}
