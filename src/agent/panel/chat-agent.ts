import type { AgentSnapshot } from "@/session/agent-snapshot";
import { findAgent } from "@/session/session-selectors";
import type { SessionState } from "@/session/session-state";

/** What the screen of a conversation reads of its agent. Much else of an agent changes with every word. */
export type ChatAgent = Pick<
  AgentSnapshot,
  "id" | "cwd" | "workspaceId" | "projectPlacement" | "capabilities" | "archivedAt"
>;

/** Makes a new record each time: compare it as a whole. */
export function selectChatAgentState(session: SessionState | undefined, agentId: string): ChatAgent | null {
  const agent = findAgent(session, agentId);
  if (!agent) return null;
  const { id, cwd, workspaceId, projectPlacement, capabilities, archivedAt } = agent;
  return { id, cwd, workspaceId, projectPlacement, capabilities, archivedAt };
}
