import {
  Redirect,
  router,
  useGlobalSearchParams,
  useIsFocused,
  useLocalSearchParams,
  useRootNavigationState,
} from "expo-router";
import { useEffect, useState } from "react";
import { buildHostRootRoute } from "@/navigation/host-routes";
import { decodeWorkspaceIdFromPathSegment } from "@/navigation/path-segment";
import {
  stripHostWorkspaceRouteEchoSearchFromBrowserUrlAfterCommit,
  stripOpenSearchParamFromBrowserUrl,
} from "@/navigation/workspace-address";
import { parseWorkspaceOpenIntent } from "@/navigation/workspace-open-intent";
import { uncoverScreen } from "@/panels/panel-state/uncover-screen";
import { prepareWorkspaceTab } from "@/replica/opening-workspaces/go-to-workspace";
import { useWorkspaceLayoutStoreHydrated } from "@/session/workspace-layout/use-layout-store";
import { useWorkspaceExists } from "@/replica/workspace/use-workspaces";
import { HostRouteBootstrapBoundary } from "../start-up/bootstrap-boundary";
import { ShownWorkspace } from "./shown-workspace";

/** Draws nothing while another screen covers it: an address names the workspace of the one on top. */
export function HostWorkspaceIndexRoute() {
  if (!useIsFocused()) return null;
  return (
    <HostRouteBootstrapBoundary>
      <HostWorkspaceRouteContent />
    </HostRouteBootstrapBoundary>
  );
}

function firstText(param: string | string[] | undefined): string {
  return (Array.isArray(param) ? param[0] : param)?.trim() ?? "";
}

/** The intent is used up: neither a reload nor going back may open its tab again. */
function clearOpenIntent(): void {
  router.setParams({ open: undefined });
  stripOpenSearchParamFromBrowserUrl();
}

/** Opens the tab that the address asks for, once, and shows the workspace with it. */
function HostWorkspaceRouteContent() {
  const params = useLocalSearchParams();
  const serverId = firstText(params["serverId"]);
  const workspaceId = decodeWorkspaceIdFromPathSegment(firstText(params["workspaceId"])) ?? "";
  const open = firstText(useGlobalSearchParams()["open"]);
  const intent = parseWorkspaceOpenIntent(open);
  const isAgentIntent = intent?.kind === "agent";
  // A workspace that only the device's own copy knows is enough to open the agent's tab. If this waited for the host,
  // the workspace would show another of its agents until the host answers.
  const isWaiting = !useWorkspaceExists(serverId, workspaceId) && isAgentIntent;
  const isLayoutHydrated = useWorkspaceLayoutStoreHydrated();
  const isNavigatorReady = Boolean(useRootNavigationState()?.key);

  const [executed, setExecuted] = useState<string>();
  /** The workspace that was last opened for an agent. It may turn out to be gone. */
  const [wanted, setWanted] = useState<string>();
  const isReady = Boolean(open) && isNavigatorReady && isLayoutHydrated && !isWaiting;
  const place = `${serverId}:${workspaceId}`;
  const key = `${place}:${open}`;
  useEffect(() => {
    if (!isReady) return;
    const target = parseWorkspaceOpenIntent(open);
    if (target && executed !== key) {
      uncoverScreen();
      prepareWorkspaceTab({
        serverId,
        workspaceId,
        target,
        pin: target.kind === "agent",
      });
    }
    // oxlint-disable-next-line react/set-state-in-effect -- the workspace is first shown with its tab in place
    setExecuted(key);
    if (target?.kind === "agent") setWanted(place);
    clearOpenIntent();
  }, [isReady, executed, key, place, open, serverId, workspaceId]);

  useEffect(() => {
    if (serverId && workspaceId) stripHostWorkspaceRouteEchoSearchFromBrowserUrlAfterCommit();
  }, [serverId, workspaceId]);

  if (!workspaceId) return <Redirect href={buildHostRootRoute(serverId)} />;
  if (open && !isWaiting && !(executed && isLayoutHydrated)) return null;
  return <ShownWorkspace recoveryRequested={isAgentIntent || wanted === place} />;
}
