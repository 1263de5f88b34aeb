/*
 * Gathers the places outside the app where a workspace or file can be opened, and gives each an
 * icon and a function that opens it. Connection, checkout and desktop state are read first, a
 * planner picks the targets from them, and these are then mapped to entries in the planner's
 * order.
 */
import type { ReactNode } from "react";
import { openDesktopTarget } from "@/device/desktop-open-targets";
import { openExternalUrl } from "@/device/open-external-url";
import { ForgeBrandIcon } from "@/git/forge/forge-brand-icon";
import { useCheckoutPrStatusQuery } from "@/host-runtime/checkout/use-checkout-pr-status";
import { useCheckoutStatusQuery } from "@/host-runtime/checkout/use-checkout-status";
import { useIsLocalDaemon } from "@/host-runtime/desktop-daemon/use-local-daemon-server-id";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { planWorkspaceOpenTargets } from "@/panels/open-targets/plan-workspace-open-targets";
import { useDesktopOpenTargets } from "@/panels/open-targets/use-desktop-open-targets";
import { resolveWorkspaceFilePaths } from "@/session/workspace-file-paths";
import type { WorkspaceFileLocation } from "@/session/workspace-tabs/workspace-file-location";
import { foregroundMuted } from "@/ui/themed-icon";
import { EditorTargetIcon } from "./editor-target-icon";

export interface OpenTargetEntry {
  id: string;
  label: string;
  icon: ReactNode;
  /**
   * Callers wait on the promise to show that opening is under way and to report a failure.
   */
  open: () => Promise<void>;
}

interface Place {
  serverId: string;
  cwd: string;
  /** What the tab in use shows. */
  activeFile: WorkspaceFileLocation | null;
}

/** Where the workspace, or the file in use, can be opened besides this app. */
export function useOpenTargets({ serverId, cwd, activeFile }: Place) {
  const isLocalExecution = useIsLocalDaemon(serverId);
  const { targets, isAvailable } = useDesktopOpenTargets({ isLocalExecution });
  const enabled = useHostRuntimeIsConnected(serverId);
  const { status } = useCheckoutStatusQuery({ serverId, cwd, enabled });
  const { resolvedForge } = useCheckoutPrStatusQuery({ serverId, cwd, enabled });
  const file = activeFile && resolveWorkspaceFilePaths({ path: activeFile.path, workspaceRoot: cwd });
  // Absent facts are left out instead of passed as undefined. The checkout status must also be
  // that of a git checkout, and enabled is tested again so that a status still held after the
  // connection drops is not used.
  const planned = planWorkspaceOpenTargets({
    workspaceDirectory: cwd,
    desktopTargets: targets,
    canUseDesktopBridge: isAvailable,
    isLocalExecution,
    ...(activeFile && { activeFile }),
    resolvedActiveFile: file,
    ...(enabled && status?.isGit && { checkoutStatus: status }),
    forge: resolvedForge,
  });
  // Desktop targets go through the desktop bridge; whatever else was planned has a URL and a forge
  // icon.
  const entries = planned.map((target): OpenTargetEntry => {
    const { id, label } = target;
    if (target.source === "desktop") {
      const icon = <EditorTargetIcon icon={target.icon} />;
      return { id, label, icon, open: () => openDesktopTarget(target.openInput) };
    }
    const icon = <ForgeBrandIcon iconKind={target.forge} colorMapping={foregroundMuted} />;
    return { id, label, icon, open: () => openExternalUrl(target.url) };
  });
  // Takes the last part that is not empty: "/a/b/c.ts" gives "c.ts", and "/a/b/" gives "b".
  // Undefined when no file is in use.
  return { entries, fileName: file?.absolutePath.split("/").findLast(Boolean) };
}
