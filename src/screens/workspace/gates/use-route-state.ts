import { router } from "expo-router";
import { resolveHostAbsence } from "@/chrome/host-absence/host-absence";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { useHostRuntimeSnapshot } from "@/host-runtime/use-host-runtime";
import { useHosts } from "@/host-runtime/use-hosts";
import { buildHostRootRoute } from "@/navigation/host-routes";
import { buildSettingsHostRoute } from "@/navigation/settings-routes";
import { useHasHydratedWorkspaces } from "@/replica/workspace/use-workspaces";
import { useHostFeature } from "@/session/host-features";
import type { WorkspacePlace } from "@/session/workspace-identity";
import { resolveWorkspaceRouteState } from "./route-state";
import { useWorkspaceRecovery } from "./use-workspace-recovery";
import type { WorkspaceRouteGateActions } from "./workspace-route-gate";

interface Input extends WorkspacePlace {
  hasWorkspace: boolean;
  /** Someone wants to see an agent in it, so it may be worth bringing back. */
  recoveryRequested: boolean;
}

/** Whether the workspace can be shown, and else why not and what can be done. */
export function useRouteState({ serverId, workspaceId, hasWorkspace, recoveryRequested }: Input) {
  const snapshot = useHostRuntimeSnapshot(serverId);
  const label = useHosts()
    .find((host) => host.serverId === serverId)
    ?.label.trim();
  const hasHydratedWorkspaces = useHasHydratedWorkspaces(serverId);
  const isMissing = hasHydratedWorkspaces && !hasWorkspace;
  // A worktree without agents is named nowhere but by its address. Older hosts have nothing to bring back, and that is
  // worth a word only to those who look for an agent.
  const canRecover = useHostFeature(serverId, "workspaceRecovery");
  const enabled = isMissing && (recoveryRequested || canRecover);
  const recovery = useWorkspaceRecovery({ serverId, workspaceId, enabled });
  const state = resolveWorkspaceRouteState({
    hostName: label || serverId,
    connectionStatus: snapshot?.connectionStatus ?? "connecting",
    lastError: snapshot?.lastError ?? null,
    hasWorkspace,
    hasHydratedWorkspaces,
    recovery: recovery.state,
  });
  const absence = resolveHostAbsence(snapshot)?.kind;
  const needsPerson = absence === "refusing" || absence === "replaced" || absence === "incompatible";
  const actions: WorkspaceRouteGateActions = {
    onRetryHost: () => void getHostRuntimeStore().runProbeCycleNow(serverId),
    onManageHost: () => router.push(buildSettingsHostRoute(serverId)),
    onDismissMissingWorkspace: () =>
      router.canGoBack() ? router.back() : router.replace(buildHostRootRoute(serverId)),
    onRecoverWorkspace: recovery.restore,
    onRetryRecoveryInspection: recovery.retryInspection,
  };
  return { state, needsPerson, actions };
}
