/*
 * Gives a refresh button its state and its handler. With the host feature the store runs the
 * refresh and holds its status; without it the cached git queries are invalidated, so that they
 * are fetched anew.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useTranslation } from "react-i18next";
import { toErrorMessage } from "@/base/error-message";
import { invalidateCheckoutGitQueriesForClient } from "@/replica/server-data/invalidate-checkout";
import { useHostFeature } from "@/session/host-features";
import { useToast } from "@/ui/overlays/toast";
import { checkoutGitActionsStore } from "./checkout-git-actions-store";
import { useCheckoutGitActionsStore } from "./use-checkout-git-actions-store";

/** Has the host look at the remote and the forge again. An older host cannot be told to: it is only asked anew. */
export function useRefreshCheckout(checkout: { serverId: string; cwd: string }) {
  const { t } = useTranslation();
  const toast = useToast();
  const queryClient = useQueryClient();
  const isSupported = useHostFeature(checkout.serverId, "checkoutRefresh");
  // Follows the store, so it covers a refresh of this checkout started from another component. The
  // invalidation below sets no status there.
  const isRefreshing = useCheckoutGitActionsStore(
    ({ getStatus }) => getStatus({ ...checkout, actionId: "refresh" }) === "pending",
  );
  const onRefresh = () => {
    if (isRefreshing) return;
    const refreshed = isSupported
      ? checkoutGitActionsStore.getState().refresh(checkout)
      : invalidateCheckoutGitQueriesForClient(queryClient, checkout);
    // Both ways return a promise, so one handler serves them. A success stays silent, and an error
    // without a text gets the general message.
    refreshed.catch((error: unknown) => toast.error(toErrorMessage(error) || t("workspace.git.diff.failedRefresh")));
  };
  return { isSupported, isRefreshing, onRefresh };
}
