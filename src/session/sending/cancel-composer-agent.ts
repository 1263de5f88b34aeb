import type { DaemonClient } from "../../client/daemon-client.ts";
import { sessionStore } from "../session-store.ts";
import { keepStops } from "./settle-message.ts";

/**
 * Stops what the agent is doing, and what it will do about a message that is still on its way. Null when there is nothing
 * to stop, or no way to say so.
 */
export function cancelComposerAgent({
  client,
  serverId,
  agentId,
  isAgentRunning,
  isCancellingAgent,
  isConnected,
}: {
  client: Pick<DaemonClient, "cancelAgent"> | null | undefined;
  serverId: string;
  agentId: string;
  isAgentRunning: boolean;
  isCancellingAgent: boolean;
  isConnected: boolean;
}): Promise<void> | null {
  if (!client || !isConnected || !isAgentRunning || isCancellingAgent) return null;
  sessionStore.getState().stopAgentMessageSubmissions(serverId, agentId);
  void keepStops();
  return client.cancelAgent(agentId);
}
