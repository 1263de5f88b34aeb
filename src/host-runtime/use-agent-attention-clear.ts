import { useCallback, useEffect } from "react";
import { findAgent } from "@/session/session-selectors";
import { sessionStore } from "@/session/session-store";

/** Lets the agent's host know that the person has seen what it wanted them to see, if it wanted anything. */
function clearAgentAttention(serverId: string, agentId: string): void {
  const session = sessionStore.getState().sessions.get(serverId);
  const client = session?.client;
  if (!client?.isConnected || !findAgent(session, agentId)?.requiresAttention) return;
  client
    .clearAgentAttention(agentId)
    .catch((error: unknown) => console.warn("[Attention] The host could not be told that an agent was read", error));
}

/**
 * Marks an agent as read when the person leaves its screen. Call the returned function when they turn to its composer
 * or send it a message, since that counts as reading too.
 */
export function useAgentAttentionClear({
  serverId,
  agentId,
  isScreenFocused,
}: {
  serverId: string;
  agentId: string;
  isScreenFocused: boolean;
}): () => void {
  const clear = useCallback(() => clearAgentAttention(serverId, agentId), [serverId, agentId]);
  useEffect(() => (isScreenFocused ? clear : undefined), [isScreenFocused, clear]);
  return clear;
}
