/*
 * Reads the workspaces and agents of one host from the app's session store and gives them as
 * plugin snapshots. It holds no state of its own: each call reads the store as it is then.
 */
import {
  createPluginAgentSnapshot,
  createPluginWorkspaceSnapshot,
  type PluginAgentSnapshot,
  type PluginWorkspaceSnapshot,
} from "@/replica/plugins/plugin-snapshots";
import { selectWorkspace } from "@/replica/workspace/workspace-selectors";
import { findAgent } from "@/session/session-selectors";
import { useSessionStore } from "@/session/use-session-store";
import { normalizeWorkspaceOpaqueId } from "@/session/workspace-identity";

/** What plugins see of one host's workspaces and agents. The same record always gives the same snapshot. */
export interface PluginClientStateSource {
  subscribe: (listener: () => void) => () => void;
  getWorkspace: (workspaceId: string) => PluginWorkspaceSnapshot | null;
  getAgent: (agentId: string) => PluginAgentSnapshot | null;
}

export function createPluginClientStateSource(serverId: string): PluginClientStateSource {
  return {
    // Listens to the whole store, so changes of other hosts call the listener too; it has to read
    // again to see whether its own records changed.
    subscribe: (listener) => useSessionStore.subscribe(listener),
    getWorkspace(workspaceId) {
      const workspace = selectWorkspace(useSessionStore.getState(), serverId, workspaceId);
      return workspace && createPluginWorkspaceSnapshot(workspace);
    },
    getAgent(agentId) {
      const agent = findAgent(useSessionStore.getState().sessions.get(serverId), agentId);
      // An agent without a usable workspace id counts as no agent, even though the session has it.
      const workspaceId = normalizeWorkspaceOpaqueId(agent?.workspaceId);
      return agent && workspaceId ? createPluginAgentSnapshot(agent, workspaceId) : null;
    },
  };
}
