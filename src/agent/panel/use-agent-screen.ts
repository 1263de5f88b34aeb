/*
 * Gathers what the screen of one agent depends on and has a single view state derived from it. The
 * agent comes from the session store, or is looked up at the host when the session lacks it; the
 * state of its timeline, the connection and the create flows are read beside it. The retry handed
 * back reaches both the lookup and the timeline.
 */
import { dequal } from "dequal";
import { useCallback, useSyncExternalStore } from "react";
import { useHostRuntimeConnectionStatus } from "@/host-runtime/use-host-runtime";
import { useCreateFlowStore } from "@/session/create-flow/use-create-flow-store";
import { selectAgentTimelineState } from "@/session/session-selectors";
import type { ViewedTimelineSync } from "@/session/timeline/viewed-timeline-owner";
import { useSessionStore } from "@/session/use-session-store";
import { useRetainedPanelActive } from "@/ui/retained-panel";
import { useValueWhile } from "@/ui/use-value-while";
import { deriveAgentScreenViewState } from "./agent-screen-state";
import { selectChatAgentState } from "./chat-agent";
import { useAgentLookup } from "./use-agent-lookup";

/**
 * Stands in for a subscription while there is no sync: it never calls the listener, and there is
 * nothing to undo.
 */
const never = () => () => {};

/** How the host's word on the conversation is coming along. A hidden panel asks for none. */
function useCatchUp(sync: ViewedTimelineSync | null, agentId: string) {
  // Kept the same between renders, since useSyncExternalStore subscribes anew whenever it is given
  // another function.
  const subscribe = useCallback((listener: () => void) => sync?.subscribe(listener) ?? never(), [sync]);
  const status = useSyncExternalStore(subscribe, () => sync?.getAgentTimelineStatus(agentId) ?? "ready");
  return useRetainedPanelActive() ? status : "ready";
}

/** What the screen of one agent shows. For another agent it needs another key. */
export function useAgentScreen(serverId: string, agentId: string) {
  const current = useSessionStore(({ sessions }) => selectChatAgentState(sessions.get(serverId), agentId), dequal);
  const agent = useValueWhile(current !== null, current);
  // This goes by the current value and not by the kept one, so an agent that drops out of the
  // session is looked up again.
  const { missingAgentState, retry: lookAgain } = useAgentLookup({ serverId, agentId, isKnown: current !== null });
  const timelines = useSessionStore(({ sessions }) => sessions.get(serverId)?.viewedTimelineSync ?? null);
  const visibilityCatchUpStatus = useCatchUp(timelines, agentId);
  const history = useSessionStore(({ sessions }) => selectAgentTimelineState(sessions.get(serverId), agentId).status);
  const isJustCreated = useCreateFlowStore(({ pendingByDraftId }) =>
    [...pendingByDraftId.values()].some(
      (flow) => flow.lifecycle === "sent" && flow.serverId === serverId && flow.agentId === agentId,
    ),
  );
  const state = deriveAgentScreenViewState({
    agent,
    missingAgentState,
    connection: useHostRuntimeConnectionStatus(serverId),
    visibilityCatchUpStatus,
    visibilityCatchUpError:
      visibilityCatchUpStatus === "error" ? (timelines?.getAgentTimelineError(agentId) ?? null) : null,
    hasHydratedHistoryBefore: history !== "cold",
    isJustCreated,
  });
  // For an agent that the session holds, missingAgentState is null and only the timeline is asked
  // for again.
  function retry(): void {
    if (missingAgentState) lookAgain();
    timelines?.retryVisibleAgentTimeline(agentId);
  }
  return { state, isHistorySynced: history === "synced", retry };
}
