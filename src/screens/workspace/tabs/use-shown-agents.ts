import { useEffect, useLayoutEffect, useRef } from "react";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { deriveWorkspacePaneState } from "@/panels/panes/pane-state";
import { useSessionStore } from "@/session/use-session-store";
import { buildWorkspaceKey, type WorkspacePlace } from "@/session/workspace-identity";
import type { WorkspacePane } from "@/session/workspace-layout/layout";
import type { WorkspaceTabTarget } from "@/session/workspace-tabs/workspace-tab-target";
import { useStableValue } from "@/ui/use-stable-value";

/** The agents whose conversations these panes show. */
export function selectVisibleAgentIds(panes: readonly WorkspacePane[]): string[] {
  const ids = panes.flatMap((pane) => {
    const target = deriveWorkspacePaneState({ pane, tabs: pane.tabs }).activeTab?.descriptor.target;
    return target?.kind === "agent" ? target.agentId : [];
  });
  return [...new Set(ids)].toSorted();
}

interface Input {
  place: WorkspacePlace;
  isRouteFocused: boolean;
  /** The panes in sight. */
  panes: readonly WorkspacePane[];
  activeTarget: WorkspaceTabTarget | undefined;
}

/** Tells the host's session what someone looks at, so that those conversations are followed live. */
export function useShownAgents({ place, isRouteFocused, panes, activeTarget }: Input): void {
  const { serverId } = place;
  const workspaceKey = buildWorkspaceKey(place);
  const visible = useStableValue(isRouteFocused ? selectVisibleAgentIds(panes) : []);
  const timelines = useSessionStore(({ sessions }) => sessions.get(serverId)?.viewedTimelineSync);

  const prepared = useRef<readonly string[]>([]);
  useEffect(() => {
    // Shows the device's own copy of each conversation once, as it comes into sight and before the host has answered.
    // To show that again later would put older content over newer.
    const coming = visible.filter((agentId) => !prepared.current.includes(agentId));
    prepared.current = visible;
    for (const agentId of coming)
      getHostRuntimeStore()
        .prepareAgentTimeline(serverId, agentId)
        .catch(() => {});
  }, [serverId, visible]);

  useLayoutEffect(() => timelines?.replaceVisibleAgentIds(workspaceKey, visible), [timelines, workspaceKey, visible]);
  useLayoutEffect(() => () => timelines?.replaceVisibleAgentIds(workspaceKey, []), [timelines, workspaceKey]);

  // All mounted workspaces of a host share these two: only the one on screen may touch them.
  const agentId = activeTarget?.kind === "agent" ? activeTarget.agentId : null;
  const terminalId = activeTarget?.kind === "terminal" ? activeTarget.terminalId : null;
  useEffect(() => {
    if (!isRouteFocused) return;
    const { setFocusedAgentId, setFocusedTerminalId } = useSessionStore.getState();
    setFocusedAgentId(serverId, agentId);
    setFocusedTerminalId(serverId, terminalId);
    return () => {
      setFocusedAgentId(serverId, null);
      setFocusedTerminalId(serverId, null);
    };
  }, [isRouteFocused, serverId, agentId, terminalId]);
}
