import { toWorktreeArchiveRisk } from "@/host-runtime/archiving/archive-risk";
import { redirectIfArchivingActiveWorkspace } from "@/host-runtime/archiving/leave-archived-workspace";
import { useWorkspaceArchive } from "@/git/archiving/use-workspace-archive";
import type { SidebarWorkspaceEntry } from "../model/workspace-entry";
import { resolveWorkspaceTitle } from "../rows/row-labels";

export interface ArchivedRow {
  entry: SidebarWorkspaceEntry;
  isArchiving: boolean;
  /** Told when the host is asked, and when that is over. */
  onSetHiding: (isHiding: boolean) => void;
}

/** Archives a row's workspace. When that is the one on screen, its screen goes first. */
export function useRowArchive({ entry, isArchiving, onSetHiding, isSelected }: ArchivedRow & { isSelected: boolean }) {
  const { serverId, workspaceId, workspaceKind } = entry;
  const { archive } = useWorkspaceArchive({
    serverId,
    workspaceId,
    workspaceKind,
    name: resolveWorkspaceTitle(entry),
    ...toWorktreeArchiveRisk(entry),
    onSetHiding,
    onArchiveStarted: () =>
      void redirectIfArchivingActiveWorkspace({
        serverId,
        workspaceId,
        activeWorkspaceSelection: isSelected ? { serverId, workspaceId } : null,
      }),
  });
  return () => {
    if (!isArchiving) archive();
  };
}
