/*
 * Fetches a checkout's commits through its host and turns the outcome into one result that views
 * can switch on. Connection, directory and host features decide whether the query may run, and the
 * same facts go to the resolver along with the data.
 */
import { useHostQuery } from "@/host-runtime/use-host-query";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { useHostFeature } from "@/session/host-features";
import { useRetainedPanelActive } from "@/ui/retained-panel";
import {
  checkoutCommitsQuery,
  resolveCheckoutCommitsQueryResult,
  type CheckoutCommitsQueryResult,
} from "./checkout-commits";

interface Props {
  serverId: string;
  /** Empty as long as there is none. */
  cwd: string;
  enabled?: boolean;
}

/** The latest commits of a checkout. All who show them share one question. */
export function useCheckoutCommitsQuery({ serverId, cwd, enabled = true }: Props): CheckoutCommitsQueryResult {
  const isActive = useRetainedPanelActive();
  const canFetch = useHostRuntimeIsConnected(serverId) && cwd !== "";
  const canList = useHostFeature(serverId, "commitsList");
  // Both features are needed. `canList` is read on its own line so that neither hook is skipped
  // when the other feature is absent.
  const capabilityPresent = useHostFeature(serverId, "commitBaseClassification") && canList;
  const { data, isPlaceholderData, error } = useHostQuery(serverId, {
    ...checkoutCommitsQuery(serverId, cwd),
    enabled: enabled && capabilityPresent && canFetch,
  });
  // `isActive` counts here but is not part of the `enabled` given to the query above.
  return resolveCheckoutCommitsQueryResult({
    enabled: enabled && isActive,
    capabilityPresent,
    canFetch,
    data,
    isPlaceholderData,
    error,
  });
}
