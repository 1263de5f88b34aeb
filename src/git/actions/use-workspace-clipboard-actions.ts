/*
 * Copies a workspace's path or branch name and tells by toast how it went. Both methods check
 * their value first and leave the copying to `copy`.
 */
import { useTranslation } from "react-i18next";
import { copyText } from "@/device/clipboard";
import { useToast } from "@/ui/overlays/toast";

/** What the menus of workspaces put on the clipboard. */
export function useWorkspaceClipboardActions() {
  const { t } = useTranslation();
  const toast = useToast();

  // `label` is shown once the text has been copied; a failure gets the same message for both.
  const copy = (text: string, label: string) =>
    void copyText(text).then(
      () => toast.copied(label),
      () => toast.error(t("workspace.tabs.toasts.copyFailed")),
    );
  return {
    copyPath({ workspaceDirectory }: { workspaceDirectory: string | null | undefined }): void {
      // Null, undefined and an empty path all count as missing, and the person is told so.
      if (workspaceDirectory) copy(workspaceDirectory, t("sidebar.workspace.toasts.pathCopied"));
      else toast.error(t("sidebar.workspace.toasts.workspacePathUnavailable"));
    },
    /** Does nothing without a branch. */
    copyBranchName({ currentBranch }: { currentBranch: string | null | undefined }): void {
      if (currentBranch) copy(currentBranch, t("sidebar.workspace.toasts.branchNameCopied"));
    },
  };
}
