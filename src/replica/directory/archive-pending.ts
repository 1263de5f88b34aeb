import type { QueryClient } from "@tanstack/query-core";

/** Holds for the whole run which agents are being archived: their archive keys, each with true. */
export const ARCHIVE_AGENT_PENDING_QUERY_KEY = ["archive-agent-pending"] as const;

export type PendingArchives = Readonly<Record<string, true>>;

interface AgentPlace {
  serverId: string;
  agentId: string;
}
type Register = AgentPlace & { queryClient: QueryClient };

const noArchives: PendingArchives = {};
const noAgents: ReadonlySet<string> = new Set();

/** Empty, and then good for nothing, when either id is blank. */
export function toArchiveKey({ serverId, agentId }: AgentPlace): string {
  const [host, agent] = [serverId.trim(), agentId.trim()];
  return host && agent ? `${host}:${agent}` : "";
}

export function readPendingState(queryClient: QueryClient): PendingArchives {
  return queryClient.getQueryData<PendingArchives>(ARCHIVE_AGENT_PENDING_QUERY_KEY) ?? noArchives;
}

/** The very same empty set whenever there are none. */
export function selectPendingArchiveAgentIds(archives: PendingArchives, serverId: string): ReadonlySet<string> {
  const prefix = `${serverId.trim()}:`;
  if (prefix === ":") return noAgents;
  const keys = Object.keys(archives).filter((key) => key.startsWith(prefix) && key.length > prefix.length);
  return keys.length > 0 ? new Set(keys.map((key) => key.slice(prefix.length))) : noAgents;
}

export function setAgentArchiving({ queryClient, isArchiving, ...agent }: Register & { isArchiving: boolean }): void {
  const key = toArchiveKey(agent);
  const archives = readPendingState(queryClient);
  if (!key || key in archives === isArchiving) return;
  const { [key]: _removed, ...others } = archives;
  const next: PendingArchives = isArchiving ? { ...archives, [key]: true } : others;
  // Without this, marks that no screen looks at would be dropped after a few minutes.
  queryClient.setQueryDefaults(ARCHIVE_AGENT_PENDING_QUERY_KEY, { gcTime: Infinity });
  queryClient.setQueryData(ARCHIVE_AGENT_PENDING_QUERY_KEY, next);
}

export function isAgentArchiving({ queryClient, ...agent }: Register): boolean {
  const key = toArchiveKey(agent);
  return key !== "" && key in readPendingState(queryClient);
}

export function clearArchiveAgentPending(register: Register): void {
  setAgentArchiving({ ...register, isArchiving: false });
}
