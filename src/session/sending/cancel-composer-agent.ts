import type { DaemonClient } from "../../client/daemon-client.ts";

/** Stops what the agent is doing. Null when there is nothing to stop, or no way to say so. */
export function cancelComposerAgent({
  client,
  agentId,
  isAgentRunning,
  isCancellingAgent,
  isConnected,
}: {
  client: Pick<DaemonClient, "cancelAgent"> | null | undefined;
  agentId: string;
  isAgentRunning: boolean;
  isCancellingAgent: boolean;
  isConnected: boolean;
}): Promise<void> | null {
  if (!client || !isConnected || !isAgentRunning || isCancellingAgent) return null;
  return client.cancelAgent(agentId);
}
