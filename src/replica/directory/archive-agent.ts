import { queryClient } from "@/base/query-client";
import type { AgentSnapshot } from "@/session/agent-snapshot";
import { parseTime } from "@/session/parse-time";
import { requireClient } from "@/session/require-client";
import { sessionStore } from "@/session/session-store";
import { clearArchiveAgentPending, setAgentArchiving } from "./archive-pending";
import { invalidateAgentLists, saveAgentLists, showAgentArchived } from "./archived-agent-lists";

/** Leads to the directory of each host. */
export interface AgentDirectories {
  archiveAgentSnapshot(serverId: string, agentId: string, archivedAt: string): void;
  restoreAgentSnapshot(serverId: string, agentId: string, agent: AgentSnapshot): void;
}

/** Has every list show what hosts have archived, or are about to. */
export function applyArchivedAgentCloseResults(closed: {
  directories: AgentDirectories;
  serverId: string;
  results: readonly { agentId: string; archivedAt: string }[];
  invalidateQueries?: boolean;
}): void {
  const { directories, serverId, results, invalidateQueries = true } = closed;
  for (const { agentId, archivedAt } of results) {
    const time = parseTime(archivedAt);
    if (time) directories.archiveAgentSnapshot(serverId, agentId, time.toISOString());
    showAgentArchived({ serverId, agentId, archivedAt });
  }
  if (results.length > 0 && invalidateQueries) invalidateAgentLists(serverId);
}

/** Shows the agent as archived at once, and as it was when its host refuses. Fails then. */
export async function archiveAgent(
  directories: AgentDirectories,
  { serverId, agentId }: { serverId: string; agentId: string },
): Promise<void> {
  const readSession = () => sessionStore.getState().sessions.get(serverId);
  const agent = readSession()?.agents.get(agentId);
  const restoreLists = saveAgentLists(serverId);
  const show = (archivedAt: string) =>
    applyArchivedAgentCloseResults({
      directories,
      serverId,
      results: [{ agentId, archivedAt }],
      invalidateQueries: false,
    });
  try {
    show(new Date().toISOString());
    setAgentArchiving({ queryClient, serverId, agentId, isArchiving: true }); // The directory has cleared it.
    try {
      show((await requireClient(serverId).archiveAgent(agentId)).archivedAt);
    } catch (error) {
      // Without the agent on the host's list there is nothing to restore: the host has archived it, and only the answer
      // got lost. And when the button was pressed twice, the second call found the agent archived by the first: only
      // the first call knows how the agent was before.
      if (agent && !agent.archivedAt && readSession()?.agents.has(agentId))
        directories.restoreAgentSnapshot(serverId, agentId, agent);
      restoreLists();
      throw error;
    }
  } finally {
    clearArchiveAgentPending({ queryClient, serverId, agentId });
    invalidateAgentLists(serverId);
  }
}
