/*
 * Joins the preferred editor, the machine's applications and the open-target plan into one
 * function that opens a folder. It gives null while the preference is still being read, and also
 * where the host is not local or lists no editor. Failures to open end in a toast.
 */
import { useTranslation } from "react-i18next";
import { toErrorMessage } from "@/base/error-message";
import { openDesktopTarget } from "@/device/desktop-open-targets";
import { useIsLocalDaemon } from "@/host-runtime/desktop-daemon/use-local-daemon-server-id";
import { useToast } from "@/ui/overlays/toast";
import { planWorkspaceOpenTargets } from "./plan-workspace-open-targets";
import { resolvePreferredEditorId } from "./preferred-editor-store";
import { useDesktopOpenTargets } from "./use-desktop-open-targets";
import { usePreferredEditor } from "./use-preferred-editor";

/** Opens a folder of a workspace in the person's editor. Null where there is none. */
export function useOpenDirectoryInEditor({
  serverId,
  workspaceDirectory,
}: {
  serverId: string;
  workspaceDirectory: string;
}): { targetName: string; open: (directoryPath: string) => void } | null {
  const { t } = useTranslation();
  const toast = useToast();
  const isLocalExecution = useIsLocalDaemon(serverId);
  const { preferredEditorId } = usePreferredEditor();
  const { targets, isAvailable } = useDesktopOpenTargets({ isLocalExecution });
  const editors = targets.filter(({ kind }) => kind === "editor");
  const editorId = resolvePreferredEditorId(
    editors.map(({ id }) => id),
    preferredEditorId,
  );
  const editor = editors.find(({ id }) => id === editorId);
  // Comes after the hooks, which React needs to run in the same order on each render.
  if (!editor) return null;

  function open(directoryPath: string): void {
    // One application and no checkoutStatus go in, so the plan holds that application or is empty.
    const [target] = planWorkspaceOpenTargets({
      workspaceDirectory,
      directoryPath,
      desktopTargets: [editor!],
      canUseDesktopBridge: isAvailable,
      isLocalExecution,
    });
    if (target?.source !== "desktop") return;
    // The translated text stands in when the failure is no Error or gives an empty message.
    openDesktopTarget(target.openInput).catch((error: unknown) =>
      toast.error((error instanceof Error && toErrorMessage(error)) || t("sidebar.project.actions.openFolderFailed")),
    );
  }
  return { targetName: editor.label, open };
}
