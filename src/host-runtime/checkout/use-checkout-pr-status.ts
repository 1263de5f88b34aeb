import type { CheckoutError, CheckoutPrStatus } from "@/protocol/checkout-records";
import { normalizeForge, type ForgeAuthState, type ForgeId } from "@/protocol/forge";
import { checkoutPrStatusQuery } from "@/replica/checkout/checkout-status";
import { useHostQuery } from "../use-host-query";
import type { AskedCheckout, CheckoutStatusState } from "./use-checkout-status";

export interface CheckoutPrStatusState extends Omit<CheckoutStatusState, "status"> {
  /** Null until it is known, and for a branch without a change request. */
  status: CheckoutPrStatus | null;
  /** Whether the host can ask the forge; true until it has said otherwise. */
  githubFeaturesEnabled: boolean;
  authState: ForgeAuthState | undefined;
  forge: ForgeId;
  /** Null until the host has answered, and where it knows none: then it names the first one all the same. */
  resolvedForge: ForgeId | null;
  payloadError: CheckoutError | null;
}

/** What the forge says of the change request of a checkout's branch. */
export function useCheckoutPrStatusQuery({ serverId, cwd, enabled = true }: AskedCheckout): CheckoutPrStatusState {
  const { data, isLoading, isFetching, isError, error } = useHostQuery(serverId, {
    ...checkoutPrStatusQuery({ serverId, cwd }),
    enabled: enabled && cwd !== "",
  });
  const forge = normalizeForge(data?.forge);
  return {
    status: data?.status ?? null,
    githubFeaturesEnabled: data?.githubFeaturesEnabled ?? true,
    authState: data?.authState,
    forge,
    resolvedForge: data && data.authState !== "no_remote" ? forge : null,
    payloadError: data?.error ?? null,
    isLoading,
    isFetching,
    isError,
    error,
  };
}
