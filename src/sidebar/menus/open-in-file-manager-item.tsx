/*
 * A menu item that finds the file manager among the desktop's open targets and sends it the
 * trimmed path. It draws nothing when there is no such target, so a menu can include it without
 * checking first.
 */
import { useTranslation } from "react-i18next";
import { isDesktopShellRuntime } from "@/device/desktop-bridge";
import { openDesktopTarget } from "@/device/desktop-open-targets";
import { useDesktopOpenTargets } from "@/panels/open-targets/use-desktop-open-targets";
import { FolderOpen } from "@/ui/icons";
import { MenuItem } from "@/ui/menu/menu-item";
import { useToast } from "@/ui/overlays/toast";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";

/** Opens a folder in this machine's file manager: in the desktop shell, where there is one. */
export function OpenInFileManagerMenuItem({ path, testID }: { path: string; testID: string }) {
  const { t } = useTranslation();
  const toast = useToast();
  const workspacePath = path.trim();
  // The hook runs in every case, and the flag tells it whether there is anything to look for: not
  // outside the desktop shell, nor for a path of nothing but spaces.
  const { targets } = useDesktopOpenTargets({ isLocalExecution: isDesktopShellRuntime() && workspacePath !== "" });
  const fileManager = targets.find(({ kind }) => kind === "file-manager");
  if (!fileManager) return null;
  // The promise is not awaited, so it needs its own catch: a failure goes to the console and to a
  // toast.
  const open = () =>
    void openDesktopTarget({ editorId: fileManager.id, workspacePath }).catch((error: unknown) => {
      console.warn("[open-in-file-manager] open failed", error);
      toast.error(t("sidebar.project.actions.openFolderFailed"));
    });
  return (
    <MenuItem
      leading={<ThemedIcon icon={FolderOpen} size={14} color={foregroundMuted} />}
      testID={testID}
      onSelect={open}
    >
      {t("sidebar.project.actions.openFolder")}
    </MenuItem>
  );
}
