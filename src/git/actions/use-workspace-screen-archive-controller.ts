/*
 * Finds the workspace behind a checkout, works out what archiving it would put at risk, and hands
 * both to `useWorkspaceArchive`. What comes back is the function that starts it and two flags for
 * a button.
 */
import { useState } from "react";
import { redirectIfArchivingActiveWorkspace } from "@/host-runtime/archiving/leave-archived-workspace";
import type { GitCheckoutStatus } from "@/replica/checkout/checkout-status";
import { useActiveWorkspaceSelection } from "@/replica/opening-workspaces/last-workspace";
import { useSessionStore } from "@/session/use-session-store";
import { useWorkspaceArchive } from "../archiving/use-workspace-archive";
import { canArchiveWorkspace, readArchiveRisk, resolveArchiveWorkspaceDescriptor } from "./archive-target";

interface Checkout {
  serverId: string;
  cwd: string;
  branchLabel: string;
  status: GitCheckoutStatus | null;
}

/** Archives the workspace of a checkout, and leaves it if it is on screen. */
export function useWorkspaceScreenArchiveController({ serverId, cwd, branchLabel, status }: Checkout) {
  const selection = useActiveWorkspaceSelection();
  const [isHiding, setIsHiding] = useState(false);
  // A selection on another server is passed as null, so its workspace id is not looked up among
  // this server's workspaces.
  const workspace = useSessionStore(({ sessions }) =>
    resolveArchiveWorkspaceDescriptor({
      workspaces: sessions.get(serverId)?.workspaces,
      activeWorkspaceId: selection?.serverId === serverId ? selection.workspaceId : null,
      workspaceDirectory: cwd,
    }),
  );
  const risk = readArchiveRisk(workspace, status);
  // The hook has to run even if no workspace was found, hence the fallbacks; `canArchive` is
  // judged from the workspace itself. An empty title falls through to the name, and an empty name
  // to the branch.
  const { archive } = useWorkspaceArchive({
    serverId,
    workspaceId: workspace?.id ?? "",
    workspaceKind: workspace?.workspaceKind ?? "directory",
    name: workspace?.title || workspace?.name || branchLabel,
    ...risk,
    onSetHiding: setIsHiding,
    onArchiveStarted() {
      if (!selection) return;
      const { workspaceId } = selection;
      redirectIfArchivingActiveWorkspace({ serverId, workspaceId, activeWorkspaceSelection: selection });
    },
  });
  return {
    archive,
    isArchiving: isHiding || Boolean(workspace?.archivingAt),
    canArchive: canArchiveWorkspace(workspace, risk),
  };
}
