import { mapUnlessSame } from "@/base/map-unless-same";
import { queryClient } from "@/base/query-client";
import { parseTime } from "@/session/parse-time";
import { agentHistoryQueryKey, allAgentHistoryQueryRootKey } from "../server-data/query-keys";

/** What is known here of a fetched list of agents. */
interface AgentListPayload {
  entries?: { agent: { id: string } }[];
}

interface AgentHistoryPayload {
  pages?: { agents?: { id: string; serverId?: string | null; archivedAt?: Date | null }[] }[];
}

export interface ArchivedAgent {
  serverId: string;
  agentId: string;
  archivedAt: string;
}

const listKeys = (serverId: string) => [
  ["sidebarAgentsList", serverId],
  ["allAgents", serverId],
];
const historyKeys = (serverId: string) => [agentHistoryQueryKey(serverId), allAgentHistoryQueryRootKey()];
const allKeys = (serverId: string) => [...listKeys(serverId), ...historyKeys(serverId)];

/** The same payload when the agent is not in it. */
export function removeAgentFromListPayload<Payload extends AgentListPayload>(
  payload: Payload,
  agentId: string,
): Payload {
  const entries = payload.entries?.filter(({ agent }) => agent.id !== agentId);
  return entries?.length === payload.entries?.length ? payload : { ...payload, entries };
}

/** The same payload when the agent is not in it. A row that names no host is of this one. */
export function markAgentArchivedInHistoryPayload<Payload extends AgentHistoryPayload>(
  payload: Payload,
  { serverId, agentId, archivedAt }: ArchivedAgent,
): Payload {
  const time = parseTime(archivedAt);
  if (!payload.pages || !time) return payload;
  const pages = mapUnlessSame(payload.pages, (page) => {
    if (!page.agents) return page;
    const agents = mapUnlessSame(page.agents, (row) =>
      row.id === agentId && (row.serverId ?? serverId) === serverId ? { ...row, archivedAt: time } : row,
    );
    return agents === page.agents ? page : { ...page, agents };
  });
  return pages === payload.pages ? payload : { ...payload, pages };
}

function editQueries<Payload>(queryKeys: (readonly string[])[], edit: (payload: Payload) => Payload): void {
  for (const queryKey of queryKeys) {
    queryClient.setQueriesData<Payload>({ queryKey }, (payload) => {
      const edited = payload && edit(payload);
      return edited === payload ? undefined : edited; // With nothing, the query stays as it is.
    });
  }
}

/** Takes the agent out of the lists that were fetched, and marks it in the histories. */
export function showAgentArchived(agent: ArchivedAgent): void {
  editQueries<AgentListPayload>(listKeys(agent.serverId), (list) => removeAgentFromListPayload(list, agent.agentId));
  editQueries<AgentHistoryPayload>(historyKeys(agent.serverId), (history) =>
    markAgentArchivedInHistoryPayload(history, agent),
  );
}

/** Gives what puts the fetched lists back as they are now. */
export function saveAgentLists(serverId: string): () => void {
  const saved = allKeys(serverId).flatMap((queryKey) => queryClient.getQueriesData({ queryKey }));
  return () => {
    for (const [queryKey, payload] of saved) queryClient.setQueryData(queryKey, payload);
  };
}

/** Has those that are on screen fetched anew. */
export function invalidateAgentLists(serverId: string): void {
  for (const queryKey of allKeys(serverId)) void queryClient.invalidateQueries({ queryKey });
}
