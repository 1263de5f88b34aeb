import { useTranslation } from "react-i18next";
import { toErrorMessage } from "@/base/error-message";
import { confirmDialog } from "@/device/confirm-dialog";
import { checkoutGitActionsStore } from "@/git/actions/checkout-git-actions-store";
import type { WorkingDiffComparison } from "@/replica/checkout/working-diff-comparison";
import { useHostFeature } from "@/session/host-features";
import { useToast } from "@/ui/overlays/toast";

interface Place {
  serverId: string;
  cwd: string;
  diffMode: WorkingDiffComparison;
}

/** Asks, and then brings a file or folder back to the last commit. Undefined where there is nothing to discard. */
export function useDiscardChangesAction({ serverId, cwd, diffMode }: Place) {
  const { t } = useTranslation();
  const toast = useToast();
  const canDiscard = useHostFeature(serverId, "checkoutDiscardChanges");
  async function discard(name: string, paths: string[]): Promise<void> {
    const isSure = await confirmDialog({
      title: t("workspace.fileActions.confirmRevert.title"),
      message: t("workspace.fileActions.confirmRevert.message", { name }),
      confirmLabel: t("workspace.fileActions.confirmRevert.confirm"),
      cancelLabel: t("workspace.fileActions.confirmRevert.cancel"),
      destructive: true,
    });
    if (isSure) await checkoutGitActionsStore.getState().discardChanges({ serverId, cwd, paths });
  }
  if (!canDiscard || diffMode !== "uncommitted") return undefined;
  /** A moved file is brought back to where it was. */
  return (path: string, ...oldPaths: string[]) => {
    discard(path, [path, ...oldPaths]).catch((error: unknown) =>
      toast.error(toErrorMessage(error) || t("workspace.fileActions.confirmRevert.failed")),
    );
  };
}
