/*
 * Derives two lists of agent IDs for one workspace from the session store, all that are not
 * archived and those among them that count as roots, and passes them to the layout store's
 * reconcileTabs. Terminals are reported as not hydrated, with an empty list. The call is made only
 * for the focused route and a hydrated layout, and again whenever one of the selected values
 * changes.
 */
import { useLayoutEffect } from "react";
import { shallow } from "zustand/shallow";
import { useCreateFlowStore } from "@/session/create-flow/use-create-flow-store";
import { isWorkspaceRootAgent } from "@/session/workspace-agents";
import { buildWorkspaceKey, type WorkspacePlace } from "@/session/workspace-identity";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { useWorkspaceLayoutStoreHydrated } from "@/session/workspace-layout/use-layout-store";
import { useSessionStore } from "@/session/use-session-store";

/**
 * One shared empty list, so that a host without a session gives the same references at every store
 * change.
 */
const none: string[] = [];

/** Keeps the tabs of the workspace on screen in line with the agents that work in it. */
export function useReconciledTabs(place: WorkspacePlace, isRouteFocused: boolean): void {
  const { serverId, workspaceId } = place;
  const isLayoutHydrated = useWorkspaceLayoutStoreHydrated();
  const agentsHydrated = useSessionStore(({ sessions }) => sessions.get(serverId)?.hasHydratedAgents ?? false);
  // The selector returns a new pair of new arrays each time, so the pair is compared list by list.
  // A plain shallow comparison would see two different array references and report a change at
  // each store update, which would run the effect again for nothing.
  const [activeAgentIds, autoOpenAgentIds] = useSessionStore(
    ({ sessions }) => {
      const agents = sessions.get(serverId)?.agents;
      if (!agents) return [none, none] as const;
      const own = [...agents.values()].filter((agent) => agent.workspaceId === workspaceId && !agent.archivedAt);
      // The parent is looked up among all agents of the host, not just in own, so one that is
      // archived or sits in another workspace is still found.
      const roots = own.filter((agent) => isWorkspaceRootAgent(agent, agents.get(agent.parentAgentId ?? "")));
      return [own.map(({ id }) => id), roots.map(({ id }) => id)] as const;
    },
    (one, other) => one.every((ids, index) => shallow(ids, other[index])),
  );
  // Its agent comes into the draft's own tab.
  const hasActivePendingDraftCreate = useCreateFlowStore(({ pendingByDraftId }) =>
    [...pendingByDraftId.values()].some(
      (flow) => flow.lifecycle === "active" && flow.serverId === serverId && flow.workspaceId === workspaceId,
    ),
  );
  const workspaceKey = buildWorkspaceKey({ serverId, workspaceId });
  // Before the paint: a tab that comes with the first answer must not push the others aside.
  useLayoutEffect(() => {
    if (!isRouteFocused || !isLayoutHydrated) return;
    getWorkspaceLayoutStore().getState().reconcileTabs(workspaceKey, {
      agentsHydrated,
      terminalsHydrated: false,
      activeAgentIds,
      autoOpenAgentIds,
      standaloneTerminalIds: none,
      hasActivePendingDraftCreate,
    });
  }, [
    workspaceKey,
    isRouteFocused,
    isLayoutHydrated,
    agentsHydrated,
    activeAgentIds,
    autoOpenAgentIds,
    hasActivePendingDraftCreate,
  ]);
}
