/*
 * Hands a component two functions: one archives an agent in the given directories, the other tells
 * whether that agent's key stands in the shared pending record.
 */
import { archiveAgent, type AgentDirectories } from "./archive-agent";
import { toArchiveKey } from "./archive-pending";
import { useArchiveAgentPendingQuery } from "./use-archive-pending";

type AgentPlace = Parameters<typeof toArchiveKey>[0];

export function useArchiveAgent(directories: AgentDirectories) {
  const { data: archives } = useArchiveAgentPendingQuery();
  return {
    archiveAgent: (agent: AgentPlace) => archiveAgent(directories, agent),
    isArchivingAgent: (agent: AgentPlace) => toArchiveKey(agent) in archives,
  };
}
