import type { AgentSnapshot } from "@/session/agent-snapshot";
import { findAgent } from "@/session/session-selectors";
import type { SessionState } from "@/session/session-state";
import { isWorkspaceRootAgent } from "@/session/workspace-agents";
import { normalizeWorkspaceOpaqueId } from "@/session/workspace-identity";

/** Which agents of a workspace have tabs. */
export interface AgentVisibility {
  /** The agents that may have a tab. */
  activeAgentIds: ReadonlySet<string>;
  /** The agents among these that get a tab by themselves. */
  autoOpenAgentIds: ReadonlySet<string>;
}

type KnownAgents = Pick<SessionState, "agents" | "agentDetails">;

const noVisibility: AgentVisibility = { activeAgentIds: new Set(), autoOpenAgentIds: new Set() };

export function deriveWorkspaceAgentVisibility(session: KnownAgents, workspaceId: string): AgentVisibility {
  const wanted = normalizeWorkspaceOpaqueId(workspaceId);
  if (!wanted) return noVisibility;
  const own = [...session.agents.values()].filter(
    (agent) => !agent.archivedAt && normalizeWorkspaceOpaqueId(agent.workspaceId) === wanted,
  );
  const roots = own.filter((agent) => isWorkspaceRootAgent(agent, findAgent(session, agent.parentAgentId ?? "")));
  return { activeAgentIds: idsOf(own), autoOpenAgentIds: idsOf(roots) };
}

const idsOf = (agents: readonly AgentSnapshot[]) => new Set(agents.map(({ id }) => id));

const haveSameIds = (one: ReadonlySet<string>, other: ReadonlySet<string>) =>
  one.size === other.size && [...one].every((id) => other.has(id));

/**
 * For a subscription: gives the very same answer until an agent comes or goes, and looks at the agents only when one of
 * them has changed.
 */
export function createAgentVisibilitySelector(workspaceId: string) {
  let known: KnownAgents | undefined;
  let visibility = noVisibility;
  return (session: SessionState | undefined): AgentVisibility => {
    if (!session) return noVisibility;
    const { agents, agentDetails } = session;
    if (known?.agents === agents && known.agentDetails === agentDetails) return visibility;
    known = { agents, agentDetails };
    const next = deriveWorkspaceAgentVisibility(known, workspaceId);
    const isSame =
      haveSameIds(visibility.activeAgentIds, next.activeAgentIds) &&
      haveSameIds(visibility.autoOpenAgentIds, next.autoOpenAgentIds);
    if (!isSame) visibility = next;
    return visibility;
  };
}
