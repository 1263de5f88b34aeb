/*
 * Fills the shared rename dialog with a workspace's texts and sends what was typed, trimmed, to
 * the workspace's host. Visibility, closing and test id pass through to the dialog, and nothing is
 * stored here.
 */
import { useTranslation } from "react-i18next";
import { requireClient } from "@/session/require-client";
import type { WorkspacePlace } from "@/session/workspace-identity";
import { AdaptiveRenameModal } from "@/ui/rename-dialog/adaptive-rename-modal";

interface Props {
  visible: boolean;
  /**
   * A null title makes the dialog start with the name: "api" without a title starts as "api", and
   * the name is the placeholder either way.
   */
  workspace: WorkspacePlace & { name: string; title: string | null };
  onClose: () => void;
  testID?: string;
}

/** Gives a workspace a title. It shows once the host has reported it. */
export function WorkspaceRenameModal({ workspace, ...dialog }: Props) {
  const { t } = useTranslation();
  const { serverId, workspaceId, name, title } = workspace;
  async function rename(text: string): Promise<void> {
    // Being async, this turns whatever fails here into a rejection of the promise that the dialog
    // gets from onSubmit.
    await requireClient(serverId, t("sidebar.workspace.toasts.hostDisconnected")).setWorkspaceTitle(
      workspaceId,
      text.trim(),
    );
  }
  return (
    <AdaptiveRenameModal
      {...dialog}
      title={t("sidebar.workspace.rename.title")}
      initialValue={title ?? name}
      placeholder={name}
      submitLabel={t("sidebar.workspace.rename.submit")}
      onSubmit={rename}
    />
  );
}
