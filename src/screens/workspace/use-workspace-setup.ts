import { useEffect, useState } from "react";
import type { DaemonClient } from "@/client/daemon-client";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { useSessionStore } from "@/session/use-session-store";
import { buildWorkspaceKey, type WorkspacePlace } from "@/session/workspace-identity";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { DEFAULT_PANE_ID } from "@/session/workspace-layout/layout";
import { useWorkspaceLayoutStoreHydrated } from "@/session/workspace-layout/use-layout-store";
import {
  shouldSeedWorkspaceSetupTab,
  shouldShowWorkspaceSetup,
  workspaceSetupStore,
} from "@/session/workspace-setup/setup-store";
import { useKnownWorkspaceSetup } from "@/session/workspace-setup/use-setup-store";

interface Input {
  place: WorkspacePlace;
  client: DaemonClient | null;
  isRouteFocused: boolean;
}

/** Whether there is a setup to speak of. One that went wrong, or waits for the person, gets a tab by itself. */
export function useWorkspaceSetup({ place, client, isRouteFocused }: Input): boolean {
  const { serverId, workspaceId } = place;
  const setup = useKnownWorkspaceSetup(place);
  const workspaceKey = buildWorkspaceKey(place);
  // Asked when it is first shown, and after each gap in the line; all else the host tells by itself.
  const isConnected = useHostRuntimeIsConnected(serverId);
  const [wasShown, setWasShown] = useState(isRouteFocused);
  if (isRouteFocused && !wasShown) setWasShown(true);
  useEffect(() => {
    if (wasShown && isConnected && client)
      void workspaceSetupStore.getState().ensureSetupStatus({ serverId, workspaceId, client });
  }, [wasShown, isConnected, client, serverId, workspaceId]);

  const isHydrated = useWorkspaceLayoutStoreHydrated();
  // The first tab of a workspace is the one that is shown, and the agents' go before this one.
  const hasAgentTabs = useSessionStore(({ sessions }) => sessions.get(serverId)?.hasHydratedAgents ?? false);
  const needsAttention = isRouteFocused && isHydrated && hasAgentTabs && shouldSeedWorkspaceSetupTab(setup);
  useEffect(() => {
    if (!needsAttention) return;
    // Also when its tab is open already: then the person has been shown it.
    if (!workspaceSetupStore.getState().claimFailedSetupSurface({ serverId, workspaceId })) return;
    getWorkspaceLayoutStore()
      .getState()
      .openTab({
        workspaceKey,
        target: { kind: "setup", workspaceId },
        intent: "background",
        placement: { mode: "prefer", paneId: DEFAULT_PANE_ID },
      });
  }, [needsAttention, workspaceKey, serverId, workspaceId]);
  return shouldShowWorkspaceSetup(setup);
}
