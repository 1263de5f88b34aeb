/*
 * Runs three independent effects for a mounted workspace: trace marks for its coming and going, a
 * request to prepare the route while the workspace is not known, and a prefetch of the providers
 * snapshot for its directory.
 */
import { useEffect } from "react";
import { traceInstant } from "@/device/performance-trace";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { useHostRuntimeClient, useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { prefetchProvidersSnapshot } from "@/replica/providers/provider-snapshot-query";
import { useHostFeature } from "@/session/host-features";
import type { WorkspacePlace } from "@/session/workspace-identity";

interface Input {
  place: WorkspacePlace;
  isRouteFocused: boolean;
  hasWorkspace: boolean;
  directory: string | null;
}

/** Has at hand what a workspace's panels will ask for. */
export function useWorkspaceUpkeep({ place, isRouteFocused, hasWorkspace, directory }: Input): void {
  const { serverId, workspaceId } = place;
  // When the IDs change without a new mount, the cleanup still holds the old pair, so the trace
  // shows an unmount for that one before the mount of the next.
  useEffect(() => {
    const workspace = { serverId, workspaceId };
    traceInstant("ruvak.workspace.mount", workspace);
    return () => traceInstant("ruvak.workspace.unmount", workspace);
  }, [serverId, workspaceId]);

  useEffect(() => {
    // The device may remember it. If not, the screen says what is missing.
    if (!hasWorkspace)
      getHostRuntimeStore()
        .prepareWorkspaceRoute(serverId, workspaceId)
        .catch(() => {});
  }, [serverId, workspaceId, hasWorkspace]);

  const client = useHostRuntimeClient(serverId);
  const isConnected = useHostRuntimeIsConnected(serverId);
  const hasSnapshots = useHostFeature(serverId, "providersSnapshot");
  // Each condition is also a dependency, so the prefetch starts as soon as the last one is met,
  // and again when a lost connection returns or the screen regains focus. Without a directory
  // there is nothing to ask for.
  useEffect(() => {
    if (isRouteFocused && isConnected && client && hasSnapshots && directory)
      prefetchProvidersSnapshot(serverId, client, { cwd: directory });
  }, [isRouteFocused, isConnected, client, hasSnapshots, serverId, directory]);
}
