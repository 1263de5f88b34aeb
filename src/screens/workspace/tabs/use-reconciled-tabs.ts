/*
 * Gathers what the session, create-flow and layout stores and the given terminals say about one
 * workspace, and hands it to the layout store's reconcileTabs in a single call. Each input is
 * selected separately and stands in the effect's dependencies, so a change in one of them leads to
 * a new call with the full picture. Nothing is sent while the route is out of focus or the layout
 * is not hydrated.
 */
import { useLayoutEffect, useState } from "react";
import { isActiveCreateFlowForDraft } from "@/session/create-flow/create-flow-store";
import { useCreateFlowStore } from "@/session/create-flow/use-create-flow-store";
import { useSessionStore } from "@/session/use-session-store";
import { buildWorkspaceKey, type WorkspacePlace } from "@/session/workspace-identity";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { useWorkspaceLayoutStoreHydrated } from "@/session/workspace-layout/use-layout-store";
import type { WorkspaceTab } from "@/session/workspace-tabs/workspace-tab";
import type { WorkspaceTerminals } from "@/workspace/terminals/use-workspace-terminals";
import { createAgentVisibilitySelector } from "./agent-visibility";
import { useUntouchedScreen } from "./untouched-screen";

interface Input {
  place: WorkspacePlace;
  isRouteFocused: boolean;
  tabs: readonly WorkspaceTab[];
  terminals: Pick<WorkspaceTerminals, "hasLoaded" | "knownTerminalIds" | "standaloneTerminalIds" | "isCreating">;
}

/** Keeps the tabs of the workspace on screen in line with the agents and terminals that its host tells of. */
export function useReconciledTabs({ place, isRouteFocused, tabs, terminals }: Input): void {
  const { serverId, workspaceId } = place;
  const isLayoutHydrated = useWorkspaceLayoutStoreHydrated();
  const agentsHydrated = useSessionStore(({ sessions }) => sessions.get(serverId)?.hasHydratedAgents ?? false);
  // Made in the state initializer, so one selector serves all renders of this mount. It keeps the
  // workspaceId of the first render; a different workspace needs a new mount.
  const [selectVisibility] = useState(() => createAgentVisibilitySelector(workspaceId));
  const visibility = useSessionStore(({ sessions }) => selectVisibility(sessions.get(serverId)));
  // Comes down to one boolean, so progress within a create flow does not run the effect again
  // unless the answer flips. Only drafts with a tab in this list count.
  const hasActivePendingDraftCreate = useCreateFlowStore(({ pendingByDraftId }) =>
    tabs.some(({ target }) => {
      if (target.kind !== "draft") return false;
      const { draftId } = target;
      return isActiveCreateFlowForDraft({ draftId, serverId, pending: pendingByDraftId.get(draftId) });
    }),
  );
  const workspaceKey = buildWorkspaceKey(place);
  const { hasLoaded, knownTerminalIds, standaloneTerminalIds, isCreating } = terminals;
  // A ref: typing changes it without a render, and the effect reads it when it runs. This call has
  // to stay above that effect, because layout effects run in the order of their calls: on the web
  // the ref is first set back to true for a newly shown screen, then read.
  const isUntouched = useUntouchedScreen(isRouteFocused);
  // Before the paint: a tab that comes with the first answer must not push the others aside.
  useLayoutEffect(() => {
    if (!isRouteFocused || !isLayoutHydrated) return;
    getWorkspaceLayoutStore()
      .getState()
      .reconcileTabs(workspaceKey, {
        ...visibility,
        agentsHydrated,
        terminalsHydrated: hasLoaded,
        knownTerminalIds,
        standaloneTerminalIds,
        hasActivePendingTerminalCreate: isCreating,
        hasActivePendingDraftCreate,
        isUntouched: isUntouched.current,
      });
  }, [
    workspaceKey,
    isRouteFocused,
    isLayoutHydrated,
    visibility,
    agentsHydrated,
    hasLoaded,
    knownTerminalIds,
    standaloneTerminalIds,
    isCreating,
    hasActivePendingDraftCreate,
    isUntouched,
  ]);
}
