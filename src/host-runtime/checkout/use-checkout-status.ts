import { checkoutStatusQuery, type CheckoutStatus } from "@/replica/checkout/checkout-status";
import { useHostQuery } from "../use-host-query";

export interface AskedCheckout {
  serverId: string;
  /** Empty as long as there is none to ask about. */
  cwd: string;
  /** False: only what is known already is read. */
  enabled?: boolean;
}

interface QueryState {
  isLoading: boolean;
  isFetching: boolean;
  isError: boolean;
  error: Error | null;
}

export interface CheckoutStatusState extends QueryState {
  /** Null until it has been asked for. */
  status: CheckoutStatus | null;
}

/** What git says of a directory, kept up to date. All screens that show it share one question. */
export function useCheckoutStatusQuery({ serverId, cwd, enabled = true }: AskedCheckout): CheckoutStatusState {
  const { data, isLoading, isFetching, isError, error } = useHostQuery(serverId, {
    ...checkoutStatusQuery({ serverId, cwd }),
    enabled: enabled && cwd !== "",
  });
  return { status: data ?? null, isLoading, isFetching, isError, error };
}
