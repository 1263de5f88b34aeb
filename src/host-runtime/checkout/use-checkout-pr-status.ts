import type { CheckoutError, CheckoutPrStatus } from "@/protocol/checkout-records";
import { normalizeForge, type ForgeAuthState, type ForgeId } from "@/protocol/forge";
import { checkoutPrStatusQuery, type CheckoutPrStatusAnswer } from "@/replica/checkout/checkout-status";
import { useReplicaQuery } from "@/replica/server-data/use-server-data";
import { selectPrHintFromStatus, type PrHint } from "@/replica/workspace/pull-request-hint";
import { useHostRuntimeClient, useHostRuntimeIsConnected } from "../use-host-runtime";
import type { AskedCheckout, CheckoutStatusState } from "./use-checkout-status";

export interface CheckoutPrStatusState extends Omit<CheckoutStatusState, "status"> {
  /** Null as long as nobody knows, and for a branch without a change request. */
  status: CheckoutPrStatus | null;
  /** Whether the host can ask the forge; true until it has said otherwise. */
  githubFeaturesEnabled: boolean;
  authState: ForgeAuthState | undefined;
  forge: ForgeId;
  /** Null until the host has answered. */
  resolvedForge: ForgeId | null;
  payloadError: CheckoutError | null;
}

function useAnswer({ serverId, cwd, enabled = true }: AskedCheckout) {
  const client = useHostRuntimeClient(serverId);
  const isConnected = useHostRuntimeIsConnected(serverId);
  return useReplicaQuery<CheckoutPrStatusAnswer>({
    ...checkoutPrStatusQuery({ client, serverId, cwd }),
    enabled: enabled && client !== null && isConnected && cwd !== "",
  });
}

/** What the forge says of the change request of a checkout's branch. */
export function useCheckoutPrStatusQuery(checkout: AskedCheckout): CheckoutPrStatusState {
  const { data, isLoading, isFetching, isError, error } = useAnswer(checkout);
  const forge = normalizeForge(data?.forge);
  return {
    status: data?.status ?? null,
    githubFeaturesEnabled: data?.githubFeaturesEnabled ?? true,
    authState: data?.authState,
    forge,
    resolvedForge: data ? forge : null,
    payloadError: data?.error ?? null,
    isLoading,
    isFetching,
    isError,
    error,
  };
}

/** The change request as a number to show beside a workspace. */
export function useWorkspacePrHint(checkout: AskedCheckout): PrHint<CheckoutPrStatus> | null {
  const { data } = useAnswer(checkout);
  return selectPrHintFromStatus(data?.status, data?.forge);
}
