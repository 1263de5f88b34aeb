/*
 * Takes a host and an agent from the address and moves on to the agent's workspace. The workspace
 * comes from the session store if it is known there, otherwise from a query to the online host.
 * `resolveAgentRoute` merges both sources with the connection status into one outcome.
 * `useNavigationOn` acts on the outcomes that lead elsewhere, and `AgentRouteResolutionView` shows
 * the others.
 */
import { router, useIsFocused, useLocalSearchParams } from "expo-router";
import { useEffect, useRef } from "react";
import { toErrorMessage } from "@/base/error-message";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { useHostQuery } from "@/host-runtime/use-host-query";
import { useHostRuntimeSnapshot } from "@/host-runtime/use-host-runtime";
import { useHostName } from "@/host-runtime/use-hosts";
import { buildHostRootRoute } from "@/navigation/host-routes";
import { buildSettingsHostRoute } from "@/navigation/settings-routes";
import { uncoverScreen } from "@/panels/panel-state/uncover-screen";
import { applyLegacyDaemonWorkspaceOwnership } from "@/replica/directory/legacy-workspace-ownership";
import { navigateToAgent } from "@/replica/opening-workspaces/go-to-agent";
import { normalizeAgentSnapshot } from "@/session/agent-snapshot";
import { requireClient } from "@/session/require-client";
import { findAgent } from "@/session/session-selectors";
import { useSessionStore } from "@/session/use-session-store";
import { HostRouteBootstrapBoundary } from "../start-up/bootstrap-boundary";
import { resolveAgentRoute, type AgentRouteLookup, type AgentRouteResolution } from "./agent-route-resolution";
import { AgentRouteResolutionView } from "./agent-route-resolution-view";

export function HostAgentReadyRoute() {
  return (
    <HostRouteBootstrapBoundary>
      <HostAgentReadyRouteContent />
    </HostRouteBootstrapBoundary>
  );
}

/**
 * A missing or repeated parameter becomes "", which `resolveAgentRoute` reports as "invalid", and
 * that leads to "/".
 */
const textOf = (param: string | string[] | undefined) => (typeof param === "string" ? param : "");

/** Finds out where an agent is at home, and goes there. */
function HostAgentReadyRouteContent() {
  const params = useLocalSearchParams();
  const serverId = textOf(params["serverId"]);
  const agentId = textOf(params["agentId"]);
  const snapshot = useHostRuntimeSnapshot(serverId);
  const cachedWorkspaceId = useCachedWorkspaceId(serverId, agentId);
  const lookup = useAgentLookup(serverId, agentId, cachedWorkspaceId);
  // A host without a snapshot yet counts as connecting, so the user sees a spinner rather than a
  // failure.
  const connectionStatus = snapshot?.connectionStatus ?? "connecting";
  const resolution = resolveAgentRoute({
    serverId,
    agentId,
    cachedWorkspaceId,
    connectionStatus,
    lookup: lookup.state,
  });
  useNavigationOn(resolution, serverId, agentId);
  // A link from outside the app may have led here.
  useEffect(uncoverScreen, [serverId, agentId]);
  const hostName = useHostName(serverId);

  function retry() {
    // After a failed lookup the host is reachable, so the query is repeated; otherwise the
    // connection itself is probed. Both promises are dropped because the results arrive through
    // the hooks above.
    if (resolution.kind === "lookupError") void lookup.refetch();
    else if (serverId) void getHostRuntimeStore().runProbeCycleNow(serverId);
  }
  function back() {
    // Someone who came straight from a link has no history, so the host's root route takes the
    // place of the previous screen.
    if (router.canGoBack()) router.back();
    else router.replace(serverId ? buildHostRootRoute(serverId) : "/");
  }
  return (
    <AgentRouteResolutionView
      resolution={resolution}
      hostName={hostName}
      lastHostError={snapshot?.lastError ?? null}
      onRetry={retry}
      onManageHost={() => router.push(buildSettingsHostRoute(serverId))}
      onBack={back}
    />
  );
}

/** From what the app holds; the device's own copy is loaded into that, without a word to the host. */
function useCachedWorkspaceId(serverId: string, agentId: string): string | null {
  const workspaceId = useSessionStore(
    ({ sessions }) => findAgent(sessions.get(serverId), agentId)?.workspaceId || null,
  );
  useEffect(() => {
    if (!serverId || !agentId || workspaceId) return;
    getHostRuntimeStore()
      .prepareAgentRoute(serverId, agentId)
      .catch(() => {}); // then the host is asked
  }, [serverId, agentId, workspaceId]);
  return workspaceId;
}

function useAgentLookup(serverId: string, agentId: string, cachedWorkspaceId: string | null) {
  const host = useHostRuntimeSnapshot(serverId);
  const isEnabled = Boolean(
    serverId && agentId && host?.client && !cachedWorkspaceId && host.connectionStatus === "online",
  );
  // The client generation in the key makes a new client ask anew instead of reusing an old answer.
  // With `retry: false` a failure shows at once beside the Retry button, and a stale time of 0
  // lets the host be asked again when the query is enabled after a break.
  const query = useHostQuery(serverId, {
    queryKey: ["agentRouteResolution", serverId, agentId, host?.clientGeneration ?? 0],
    enabled: isEnabled,
    retry: false,
    dataShape: "value",
    staleTimeMs: 0,
    async queryFn() {
      const agent = (await requireClient(serverId).fetchAgent({ agentId }))?.agent;
      // An unknown agent gives null, and an agent with a workspace gives that id. Without one, the
      // legacy rules derive the workspace from the normalized snapshot. Null stands for "none"
      // because TanStack Query rejects undefined as data.
      if (!agent || agent.workspaceId) return agent?.workspaceId ?? null;
      const snapshot = normalizeAgentSnapshot(agent, serverId);
      return applyLegacyDaemonWorkspaceOwnership({ serverId, agent: snapshot }).workspaceId ?? null;
    },
  });
  let state: AgentRouteLookup = { kind: "fetching" };
  if (!isEnabled) state = { kind: "idle" };
  else if (query.isFetching) state = { kind: "fetching" };
  else if (query.isError) state = { kind: "failed", error: toErrorMessage(query.error) };
  else if (query.isSuccess) state = { kind: "found", workspaceId: query.data };
  return { state, refetch: query.refetch };
}

/**
 * An archived agent is shown too. Each outcome leads on once, and only from here: someone who has gone on to the host's
 * settings stays there.
 */
function useNavigationOn(resolution: AgentRouteResolution, serverId: string, agentId: string): void {
  // A ref, because remembering the handled outcome must not cause a render, and it has to outlast
  // the waiting states in between.
  const handled = useRef<string>(undefined);
  const isFocused = useIsFocused();
  const { kind } = resolution;
  // The effect depends on strings, not on `resolution`, which is a new object on each render and
  // would run it each time.
  const workspaceId = kind === "resolved" ? resolution.workspaceId : undefined;
  useEffect(() => {
    // Leaves before anything is marked as handled, so an outcome that arrives while another screen
    // is in front still leads on when this one regains focus.
    if (!isFocused) return;
    // For workspace "w" the key is "workspace:w". If the host drops out and returns with "w", the
    // key matches and nothing happens; another workspace gives another key and leads on again.
    const key = workspaceId ? `workspace:${workspaceId}` : kind;
    if (handled.current === key) return;
    if (workspaceId) navigateToAgent({ serverId, agentId, workspaceId, pin: true });
    else if (kind === "invalid") router.replace("/");
    else return;
    handled.current = key;
  }, [isFocused, kind, workspaceId, serverId, agentId]);
}
