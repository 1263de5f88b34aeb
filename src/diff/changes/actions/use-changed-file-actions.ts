import { useTranslation } from "react-i18next";
import { toErrorMessage } from "@/base/error-message";
import { useFileDownload } from "@/chrome/downloads/use-file-download";
import { copyText } from "@/device/clipboard";
import { openDesktopTarget } from "@/device/desktop-open-targets";
import { useIsLocalDaemon } from "@/host-runtime/desktop-daemon/use-local-daemon-server-id";
import { useDesktopOpenTargets } from "@/panels/open-targets/use-desktop-open-targets";
import { buildAbsoluteExplorerPath } from "@/panels/workspace-files/explorer-paths";
import type { CheckoutDiffFile } from "@/protocol/checkout-records";
import type { WorkingDiffComparison } from "@/replica/checkout/working-diff-comparison";
import { useHostFeature } from "@/session/host-features";
import { requireClient } from "@/session/require-client";
import { fileNameForPath } from "@/ui/diff-stat/diff-file-header";
import { useToast } from "@/ui/overlays/toast";
import type { FileHeaderActions } from "../../file-header/file-header-actions";
import { useDiscardChangesAction } from "./use-discard-changes-action";

interface Place {
  serverId: string;
  workspaceId?: string | null | undefined;
  cwd: string;
  diffMode: WorkingDiffComparison;
  files: readonly CheckoutDiffFile[];
}

/** What can be done with each changed file, wherever it is listed. What can't work here is missing. */
export function useChangedFileActions({ serverId, workspaceId, cwd, diffMode, files }: Place): FileHeaderActions {
  const { t } = useTranslation();
  const toast = useToast();
  const canDuplicate = useHostFeature(serverId, "fsEntryDuplicate");
  const { targets } = useDesktopOpenTargets({ isLocalExecution: useIsLocalDaemon(serverId) });
  const fileManager = targets.find(({ kind }) => kind === "file-manager");
  const download = useFileDownload({ serverId, workspaceId: workspaceId ?? undefined, workspaceRoot: cwd });
  const onRevert = useDiscardChangesAction({ serverId, cwd, diffMode, files });
  const absolutePath = (path: string) => buildAbsoluteExplorerPath({ workspaceRoot: cwd, entryPath: path });
  const tell = (fallback: string) => (error: unknown) => toast.error(toErrorMessage(error) || fallback);

  async function duplicate(path: string): Promise<void> {
    const { success, error } = await requireClient(serverId).duplicateFileEntry({ cwd, path });
    if (!success) throw new Error(error ?? "");
  }
  const copy = (text: string) => void copyText(text).catch(tell(""));
  return {
    onCopyPath: (path) => copy(absolutePath(path)),
    onCopyRelativePath: copy,
    onDownload: (path) => download({ fileName: fileNameForPath(path), path }),
    ...(fileManager && {
      revealTargetName: fileManager.label,
      onReveal: (path: string) =>
        void openDesktopTarget({
          editorId: fileManager.id,
          workspacePath: cwd,
          filePath: absolutePath(path),
        }).catch(tell(t("workspace.fileExplorer.errors.revealFailed"))),
    }),
    ...(canDuplicate && {
      onDuplicate: (path: string) =>
        void duplicate(path).catch(tell(t("workspace.fileExplorer.errors.duplicateFailed"))),
    }),
    onRevert,
  };
}
