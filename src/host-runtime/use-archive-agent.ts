/*
 * Lets screens archive an agent through the shared host store, and tell whether an agent is being
 * archived by looking for its key in the data of the pending query.
 */
import { archiveAgent } from "@/replica/directory/archive-agent";
import { toArchiveKey } from "@/replica/directory/archive-pending";
import { useArchiveAgentPendingQuery } from "@/replica/directory/use-archive-pending";
import { getHostRuntimeStore } from "./store/get-host-runtime-store";

type AgentPlace = Parameters<typeof toArchiveKey>[0];

export function useArchiveAgent() {
  const { data: archives } = useArchiveAgentPendingQuery();
  return {
    archiveAgent: (agent: AgentPlace) => archiveAgent(getHostRuntimeStore(), agent),
    isArchivingAgent: (agent: AgentPlace) => toArchiveKey(agent) in archives,
  };
}
