/*
 * Turns the agents of one host into flat list rows, joining each with its separately kept time of
 * last activity.
 */
import type { AgentSnapshot } from "./agent-snapshot.ts";
import type { SessionData } from "./session-access.ts";

type SharedField =
  | "id"
  | "title"
  | "status"
  | "turn"
  | "lastActivityAt"
  | "cwd"
  | "provider"
  | "requiresAttention"
  | "attentionReason"
  | "attentionTimestamp"
  | "createdAt"
  | "labels";

/** An agent as a plain row of a list. */
export interface AgentDirectoryEntry extends Pick<AgentSnapshot, SharedField> {
  serverId: string;
  /**
   * Just the number: three open requests give 3, and the requests themselves stay in the session.
   */
  pendingPermissionCount: number;
}

/** Nothing for a host without a session. */
export function getAgentDirectory(
  { sessions, agentLastActivity }: SessionData,
  serverId: string,
): AgentDirectoryEntry[] | undefined {
  // Undefined and an empty array differ: the latter is a session without agents. A time in
  // `agentLastActivity` wins over the agent's own, which serves only where none is recorded.
  const session = sessions.get(serverId);
  return (
    session &&
    Array.from(session.agents.values(), (agent) => ({
      id: agent.id,
      serverId,
      title: agent.title,
      status: agent.status,
      turn: agent.turn,
      lastActivityAt: agentLastActivity.get(agent.id) ?? agent.lastActivityAt,
      cwd: agent.cwd,
      provider: agent.provider,
      pendingPermissionCount: agent.pendingPermissions.length,
      requiresAttention: agent.requiresAttention,
      attentionReason: agent.attentionReason,
      attentionTimestamp: agent.attentionTimestamp,
      createdAt: agent.createdAt,
      labels: agent.labels,
    }))
  );
}
