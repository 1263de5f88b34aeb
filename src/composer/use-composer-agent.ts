import { shallow } from "zustand/shallow";
import { findAgent, selectAgentTurnPresentation } from "@/session/session-selectors";
import type { QueuedComposerMessage } from "@/session/session-state";
import { useSessionStore } from "@/session/use-session-store";

/** What a composer shows of its agent. A streamed word changes nothing of it. */
export function useComposerAgent({ serverId, agentId }: { serverId: string; agentId: string }) {
  return useSessionStore(({ sessions }) => {
    const session = sessions.get(serverId);
    const agent = findAgent(session, agentId);
    const { isActive, isCancelling } = selectAgentTurnPresentation(session, agentId);
    const permissions = session ? [...session.pendingPermissions.values()] : [];
    return {
      isKnown: agent !== undefined,
      isRunning: isActive,
      isCancelling,
      waitsForPermission: permissions.some((permission) => permission.agentId === agentId),
    };
  }, shallow);
}

const none: QueuedComposerMessage[] = [];

export function useQueuedMessages({ serverId, agentId }: { serverId: string; agentId: string }) {
  return useSessionStore(({ sessions }) => sessions.get(serverId)?.queuedMessages.get(agentId) ?? none);
}
