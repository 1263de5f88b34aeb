import type { QueryClient } from "@tanstack/query-core";
import type { DaemonClient } from "@/client/daemon-client";
import type { PayloadOf } from "@/client/message-types";
import { i18n } from "@/i18n/i18n";
import { normalizeCheckoutPrStatusPayload } from "../server-data/apply-checkout-status";
import { checkoutPrStatusQueryKey, checkoutStatusQueryKey } from "../server-data/query-keys";
import { expireWorkingDiffComparisons } from "./working-diff-comparison";

/** What git says of a directory. One with an `error` is an answer like any other. */
export type CheckoutStatus = PayloadOf<"checkout_status_response">;
/** That of a repository. */
export type GitCheckoutStatus = Extract<CheckoutStatus, { isGit: true }>;
/** What the forge says of the change request of a checkout's branch. */
export type CheckoutPrStatusAnswer = ReturnType<
  typeof normalizeCheckoutPrStatusPayload<PayloadOf<"checkout_pr_status_response">>
>;

interface Checkout {
  serverId: string;
  cwd: string;
}

interface CheckoutOnHost<Method extends keyof DaemonClient> extends Checkout {
  client: Pick<DaemonClient, Method>;
}

export async function fetchCheckoutStatus({
  client,
  serverId,
  cwd,
}: CheckoutOnHost<"getCheckoutStatus">): Promise<CheckoutStatus> {
  const status = await client.getCheckoutStatus(cwd);
  expireWorkingDiffComparisons({ serverId, cwd, isDirty: status.isDirty === true });
  return status;
}

/** Asks the host only if nothing is known, or what is known has been marked as outdated. */
export function ensureCheckoutStatus({
  queryClient,
  ...checkout
}: CheckoutOnHost<"getCheckoutStatus"> & { queryClient: QueryClient }): Promise<CheckoutStatus> {
  return queryClient.fetchQuery({
    queryKey: checkoutStatusQueryKey(checkout.serverId, checkout.cwd),
    queryFn: () => fetchCheckoutStatus(checkout),
    staleTime: Infinity,
  });
}

function requireClient<Client>(client: Client | null): Client {
  if (!client) throw new Error(i18n.t("common.errors.daemonClientUnavailable"));
  return client;
}

interface AskedCheckout<Method extends keyof DaemonClient> extends Checkout {
  /** Null while the host has none. */
  client: Pick<DaemonClient, Method> | null;
}

/** For `useReplicaQuery`: the host tells of every change. */
export function checkoutStatusQuery({ client, ...checkout }: AskedCheckout<"getCheckoutStatus">) {
  return {
    queryKey: checkoutStatusQueryKey(checkout.serverId, checkout.cwd),
    queryFn: async () => fetchCheckoutStatus({ ...checkout, client: requireClient(client) }),
  };
}

export function checkoutPrStatusQuery({ client, serverId, cwd }: AskedCheckout<"checkoutPrStatus">) {
  return {
    queryKey: checkoutPrStatusQueryKey(serverId, cwd),
    queryFn: async (): Promise<CheckoutPrStatusAnswer> =>
      normalizeCheckoutPrStatusPayload(await requireClient(client).checkoutPrStatus(cwd)),
  };
}
