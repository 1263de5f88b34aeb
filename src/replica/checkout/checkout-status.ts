import type { QueryClient } from "@tanstack/query-core";
import { newId } from "@/base/random";
import type { DaemonClient } from "@/client/daemon-client";
import type { PayloadOf } from "@/client/message-types";
import { requireClient } from "@/session/require-client";
import { normalizeCheckoutPrStatusPayload } from "../server-data/apply-checkout-status";
import { checkoutPrStatusQueryKey, checkoutStatusQueryKey } from "../server-data/query-keys";
import { expireWorkingDiffComparisons } from "./working-diff-comparison";

/** What git says of a directory. One with an `error` is an answer like any other. */
export type CheckoutStatus = PayloadOf<"checkout_status_response">;
/** The status of a folder that is a repository. */
export type GitCheckoutStatus = Extract<CheckoutStatus, { isGit: true }>;
/** What the forge says of the change request of a checkout's branch. */
export type CheckoutPrStatusAnswer = ReturnType<
  typeof normalizeCheckoutPrStatusPayload<PayloadOf<"checkout_pr_status_response">>
>;

interface Checkout {
  serverId: string;
  cwd: string;
}

interface CheckoutOnHost extends Checkout {
  client: Pick<DaemonClient, "getCheckoutStatus">;
}

export async function fetchCheckoutStatus({ client, serverId, cwd }: CheckoutOnHost): Promise<CheckoutStatus> {
  // The query shares its answer already. Asked anew after a change, it must not get one that was on its way before.
  const status = await client.getCheckoutStatus(cwd, { requestId: newId() });
  expireWorkingDiffComparisons({ serverId, cwd, isDirty: status.isDirty === true });
  return status;
}

/** Asks the host only if nothing is known, or what is known has been marked as outdated. */
export function ensureCheckoutStatus({
  queryClient,
  ...checkout
}: CheckoutOnHost & { queryClient: QueryClient }): Promise<CheckoutStatus> {
  return queryClient.fetchQuery({
    queryKey: checkoutStatusQueryKey(checkout.serverId, checkout.cwd),
    queryFn: () => fetchCheckoutStatus(checkout),
    staleTime: Infinity,
  });
}

/** For `useHostQuery`: the host tells of every change. */
export function checkoutStatusQuery({ serverId, cwd }: Checkout) {
  return {
    isPushed: true as const,
    queryKey: checkoutStatusQueryKey(serverId, cwd),
    queryFn: async () => fetchCheckoutStatus({ client: requireClient(serverId), serverId, cwd }),
  };
}

export function checkoutPrStatusQuery({ serverId, cwd }: Checkout) {
  return {
    isPushed: true as const,
    queryKey: checkoutPrStatusQueryKey(serverId, cwd),
    queryFn: async (): Promise<CheckoutPrStatusAnswer> =>
      normalizeCheckoutPrStatusPayload(await requireClient(serverId).checkoutPrStatus(cwd)),
  };
}
