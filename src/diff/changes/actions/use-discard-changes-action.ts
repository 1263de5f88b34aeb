import { useTranslation } from "react-i18next";
import { toErrorMessage } from "@/base/error-message";
import { confirmDialog } from "@/device/confirm-dialog";
import { checkoutGitActionsStore } from "@/git/actions/checkout-git-actions-store";
import type { CheckoutDiffFile } from "@/protocol/checkout-records";
import type { WorkingDiffComparison } from "@/replica/checkout/working-diff-comparison";
import { useHostFeature } from "@/session/host-features";
import { useToast } from "@/ui/overlays/toast";
import { useStableEvent } from "@/ui/use-stable-event";

interface Place {
  serverId: string;
  cwd: string;
  diffMode: WorkingDiffComparison;
  /** As they are shown. */
  files: readonly CheckoutDiffFile[];
}

/** Asks, and then brings a file or folder back to the last commit. Undefined where there is nothing to discard. */
export function useDiscardChangesAction({ serverId, cwd, diffMode, files }: Place) {
  const { t } = useTranslation();
  const toast = useToast();
  const canDiscard = useHostFeature(serverId, "checkoutDiscardChanges");
  async function discard(name: string, paths: string[]): Promise<void> {
    // What stands there now: an agent may write on while the question is open.
    const contentIds = Object.fromEntries(
      files.flatMap(({ path, contentId }) => (contentId ? [[path, contentId]] : [])),
    );
    const isSure = await confirmDialog({
      title: t("workspace.fileActions.confirmRevert.title"),
      message: t("workspace.fileActions.confirmRevert.message", { name }),
      confirmLabel: t("workspace.fileActions.confirmRevert.confirm"),
      cancelLabel: t("workspace.fileActions.confirmRevert.cancel"),
      destructive: true,
    });
    if (isSure) await checkoutGitActionsStore.getState().discardChanges({ serverId, cwd, paths, contentIds });
  }
  /** A moved file is brought back to where it was. The same for good: all rows have it, and files change often. */
  const revert = useStableEvent((path: string, ...oldPaths: string[]) => {
    discard(path, [path, ...oldPaths]).catch((error: unknown) =>
      toast.error(toErrorMessage(error) || t("workspace.fileActions.confirmRevert.failed")),
    );
  });
  return canDiscard && diffMode === "uncommitted" ? revert : undefined;
}
