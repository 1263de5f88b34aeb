import { useRef } from "react";
import { useTranslation } from "react-i18next";
import { toErrorMessage } from "@/base/error-message";
import { HostAwayError } from "@/client/errors";
import { toAppLink } from "@/device/app-link";
import {
  confirmRiskyArchive,
  countWorkingAgents,
  type WorktreeArchiveRisk,
} from "@/host-runtime/archiving/archive-risk";
import { archiveWorkspaceOptimistically } from "@/host-runtime/archiving/archive-workspace";
import { buildHostWorkspaceRoute } from "@/navigation/host-routes";
import { selectHostFeature } from "@/session/host-features";
import { requireClient } from "@/session/require-client";
import { sessionStore } from "@/session/session-store";
import type { WorkspaceDescriptor } from "@/session/workspace-descriptors";
import { buildWorkspaceKey, buildWorkspaceTabPersistenceKey, type WorkspacePlace } from "@/session/workspace-identity";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { useToast } from "@/ui/overlays/toast";
import { confirmWithoutSaving } from "@/panels/panes/confirm-without-saving";
import { isUnsavedTab } from "@/panels/panes/is-unsaved-tab";

interface ArchivedWorkspace extends WorkspacePlace, WorktreeArchiveRisk {
  workspaceKind: WorkspaceDescriptor["workspaceKind"];
  name: string;
  /** Called before the host is asked, and before the workspace is gone from the lists: time to leave it. */
  onArchiveStarted: () => void;
  /** True for as long as it is under way. */
  onSetHiding?: ((isHiding: boolean) => void) | undefined;
}

/** Archives a workspace, after a question if something may be lost. How it went shows in lists and notices. */
export function useWorkspaceArchive(archived: ArchivedWorkspace): { archive: () => void } {
  const { t } = useTranslation();
  const toast = useToast();
  const { workspaceKind, name, onArchiveStarted, onSetHiding, isDirty, aheadOfOrigin, diffStat } = archived;
  const workspace = { serverId: archived.serverId, workspaceId: archived.workspaceId };
  const isAsking = useRef(false);

  /** After a yes, gives back what lets the files in its tabs be saved again. */
  async function confirmLosses(): Promise<(() => void) | null> {
    const isWorktree = workspaceKind === "worktree";
    const { serverId, workspaceId } = workspace;
    const isKept = isWorktree && selectHostFeature(sessionStore.getState(), serverId, "workspaceRecovery");
    const isConfirmed = await confirmRiskyArchive({
      workspaceName: name,
      worktree: isWorktree ? { isDirty, aheadOfOrigin, diffStat } : undefined,
      link: isKept ? toAppLink(buildHostWorkspaceRoute(serverId, workspaceId)) : undefined,
      workingAgents: countWorkingAgents(workspace),
    });
    // The workspace's tabs close with it, so their unsaved changes count too.
    const tabs = getWorkspaceLayoutStore().getState().getWorkspaceTabs(buildWorkspaceKey(workspace));
    const count = tabs.filter((tab) => isUnsavedTab(workspace, tab)).length;
    if (!isConfirmed) return null;
    if (count === 0) return () => {};
    return confirmWithoutSaving(workspace, tabs, {
      title: t("workspace.tabs.confirmations.unsavedTitle"),
      message: t("workspace.tabs.confirmations.bulkUnsaved", { count }),
      confirmLabel: t("workspace.tabs.confirmations.closeWithoutSaving"),
      cancelLabel: t("workspace.tabs.confirmations.cancel"),
      destructive: true,
    });
  }

  async function archive(): Promise<void> {
    // A second press would put a second question behind the first one, and archive once more.
    if (isAsking.current) return;
    isAsking.current = true;
    const resumeSaves = await confirmLosses().finally(() => {
      isAsking.current = false;
    });
    if (!resumeSaves) return;
    try {
      const away = t("sidebar.workspace.toasts.hostDisconnected");
      const client = requireClient(workspace.serverId, away);
      if (!client.isConnected) throw new HostAwayError(workspace.serverId, away);
      onSetHiding?.(true);
      onArchiveStarted();
      await archiveWorkspaceOptimistically({ client, workspace });
      const key = buildWorkspaceTabPersistenceKey(workspace);
      if (key !== null) getWorkspaceLayoutStore().getState().purgeWorkspace(key);
    } catch (error) {
      resumeSaves();
      toast.error(toErrorMessage(error) || t("sidebar.workspace.toasts.archiveFailed"));
    }
    onSetHiding?.(false);
  }

  return { archive: () => void archive().catch((error: unknown) => toast.error(toErrorMessage(error))) };
}
