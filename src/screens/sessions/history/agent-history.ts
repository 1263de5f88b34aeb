import type { DaemonClient } from "@/client/daemon-client";
import { DaemonRpcError } from "@/client/errors";
import type { PageInfo } from "@/protocol/directory-pages";
import { buildAgentDirectoryState } from "@/replica/directory/agent-directory-state";
import type { AgentSnapshot } from "@/session/agent-snapshot";

/** An agent of the past or of today. Known by its host and its id together. */
export interface AgentHistoryRow extends AgentSnapshot {
  serverLabel: string;
  pendingPermissionCount: number;
}

export interface AgentHistoryTargetHost {
  serverId: string;
  serverLabel: string;
  client: Pick<DaemonClient, "fetchAgentHistory">;
}

export interface AgentHistoryHostError {
  serverId: string;
  serverName: string;
}

interface AgentHistoryHostPage {
  agents: AgentHistoryRow[];
  pageInfo: PageInfo;
  isSearchTruncated: boolean;
}

/** Where each host's next page begins, by server id. */
export type HistoryCursors = Record<string, string>;

/** One page of all hosts that still had something to give. */
export interface AgentHistoryBatch {
  agents: AgentHistoryRow[];
  /** Of the hosts that have answered. */
  pageInfoByServerId: Record<string, PageInfo>;
  hostErrors: AgentHistoryHostError[];
  /** Only known of a search. */
  isSearchTruncated?: boolean;
  /** A host has begun anew, and does not know any more where its list was left. */
  isPlaceLost?: boolean;
}

/** As much as hosts give at once. */
const PAGE_SIZE = 200;

export async function fetchAgentHistoryPage({
  client,
  serverId,
  cursor,
  search,
}: Pick<AgentHistoryTargetHost, "client" | "serverId"> & {
  cursor: string | null;
  search?: string;
}): Promise<AgentHistoryHostPage> {
  const { entries, pageInfo, searchTruncated } = await client.fetchAgentHistory({
    ...(search && { search }),
    sort: [{ key: "updated_at", direction: "desc" }],
    page: { limit: PAGE_SIZE, ...(cursor && { cursor }) },
  });
  const { agents } = buildAgentDirectoryState({ serverId, entries });
  return {
    agents: [...agents.values()].map((agent) => ({
      ...agent,
      serverLabel: serverId,
      pendingPermissionCount: agent.pendingPermissions.length,
    })),
    pageInfo,
    isSearchTruncated: searchTruncated === true,
  };
}

export class AgentHistoryError extends Error {
  readonly isPlaceLost: boolean;

  constructor(isPlaceLost = false) {
    super("No connected hosts could load agent history");
    this.isPlaceLost = isPlaceLost;
  }
}

/** Fails only when no host has answered. */
export async function fetchAgentHistoryBatch({
  hosts,
  cursorByServerId,
  search,
}: {
  hosts: readonly AgentHistoryTargetHost[];
  /** Without any, every host begins at its first page. */
  cursorByServerId?: HistoryCursors | null;
  search?: string;
}): Promise<AgentHistoryBatch> {
  const cursors = cursorByServerId ?? {};
  const asked = Object.keys(cursors).length > 0 ? hosts.filter(({ serverId }) => serverId in cursors) : hosts;
  const answers = await Promise.allSettled(
    asked.map(({ client, serverId }) =>
      fetchAgentHistoryPage({ client, serverId, cursor: cursors[serverId] ?? null, search }),
    ),
  );
  const agents: AgentHistoryRow[] = [];
  const batch: AgentHistoryBatch = { agents, pageInfoByServerId: {}, hostErrors: [] };
  let isSearchTruncated = false;
  asked.forEach(({ serverId, serverLabel }, index) => {
    const answer = answers[index]!;
    if (answer.status === "rejected") {
      console.warn(`[History] ${serverLabel} could not be asked.`, answer.reason);
      batch.hostErrors.push({ serverId, serverName: serverLabel });
      if (serverId in cursors && answer.reason instanceof DaemonRpcError) batch.isPlaceLost = true;
      return;
    }
    const page = answer.value;
    for (const agent of page.agents) agents.push({ ...agent, serverLabel });
    batch.pageInfoByServerId[serverId] = page.pageInfo;
    isSearchTruncated ||= page.isSearchTruncated;
  });
  if (batch.hostErrors.length === asked.length) throw new AgentHistoryError(batch.isPlaceLost);
  return { ...batch, agents: sortByLatestActivity(agents), ...(search && { isSearchTruncated }) };
}

/** Null once every host has given all it has. One that has failed is not asked for more. */
export function getNextAgentHistoryPageParam({ pageInfoByServerId }: AgentHistoryBatch): HistoryCursors | null {
  const cursors = Object.entries(pageInfoByServerId).flatMap(([serverId, { hasMore, nextCursor }]) =>
    hasMore && nextCursor ? [[serverId, nextCursor] as const] : [],
  );
  return cursors.length > 0 ? Object.fromEntries(cursors) : null;
}

function sortByLatestActivity<Row extends Pick<AgentHistoryRow, "lastActivityAt">>(rows: readonly Row[]): Row[] {
  return rows.toSorted((one, other) => other.lastActivityAt.getTime() - one.lastActivityAt.getTime());
}

export const historyRowKey = ({ serverId, id }: Pick<AgentHistoryRow, "serverId" | "id">) => `${serverId}:${id}`;

/** All that was loaded, the newest first. An agent that was at work between two requests came with both: once is enough. */
export function mergeAgentHistory(
  batches: readonly Pick<AgentHistoryBatch, "agents">[],
  labels: ReadonlyMap<string, string>,
): AgentHistoryRow[] {
  const seen = new Map<string, Set<string>>();
  const merged: AgentHistoryRow[] = [];
  for (const agent of sortByLatestActivity(batches.flatMap(({ agents }) => agents))) {
    // By host and then by id: to make a key of both for each of thousands costs more than all the rest.
    const ids = seen.get(agent.serverId) ?? new Set();
    if (ids.has(agent.id)) continue;
    seen.set(agent.serverId, ids.add(agent.id));
    const serverLabel = labels.get(agent.serverId) ?? agent.serverLabel;
    merged.push(serverLabel === agent.serverLabel ? agent : { ...agent, serverLabel });
  }
  return merged;
}

/** Each host once, by what was last heard of it. */
export function collectAgentHistoryHostErrors({
  pages,
  unreachableHosts,
}: {
  pages: readonly Pick<AgentHistoryBatch, "hostErrors">[];
  unreachableHosts: readonly AgentHistoryHostError[];
}): AgentHistoryHostError[] {
  const errors = [...unreachableHosts, ...pages.flatMap(({ hostErrors }) => hostErrors)];
  return [...new Map(errors.map((error) => [error.serverId, error])).values()];
}
