import { useTranslation } from "react-i18next";
import { toErrorMessage } from "@/base/error-message";
import { checkoutGitActionsStore } from "@/git/actions/checkout-git-actions-store";
import { useCheckoutGitActionsStore } from "@/git/actions/use-checkout-git-actions-store";
import { useToast } from "@/ui/overlays/toast";

/** Has the host look at the remote and the forge again. */
export function useRefreshChanges(checkout: { serverId: string; cwd: string }) {
  const { t } = useTranslation();
  const toast = useToast();
  const isRefreshing = useCheckoutGitActionsStore(
    ({ getStatus }) => getStatus({ ...checkout, actionId: "refresh" }) === "pending",
  );
  const onRefresh = () => {
    if (isRefreshing) return;
    checkoutGitActionsStore
      .getState()
      .refresh(checkout)
      .catch((error: unknown) => toast.error(toErrorMessage(error) || t("workspace.git.diff.failedRefresh")));
  };
  return { isRefreshing, onRefresh };
}
