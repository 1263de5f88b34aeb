import type { DaemonClient } from "../../client/daemon-client.ts";
import { DaemonConnectionError } from "../../client/errors.ts";
import { providerSubagentKey, providerSubagentStore } from "./provider-subagent-store.ts";

type ListClient = Pick<DaemonClient, "listProviderSubagents">;

const underWay = new WeakMap<ListClient, Map<string, Promise<void>>>();

/** Fetches the parent's list into the store. Calls meanwhile get the same answer. */
export function refreshProviderSubagents(client: ListClient, serverId: string, parentAgentId: string): Promise<void> {
  const requests = underWay.get(client) ?? new Map<string, Promise<void>>();
  underWay.set(client, requests);
  const key = `${serverId}\0${parentAgentId}`;
  const known = requests.get(key);
  if (known) return known;
  const request = client
    .listProviderSubagents(parentAgentId)
    .then(({ subagents }) => providerSubagentStore.getState().replaceList(serverId, parentAgentId, subagents))
    .finally(() => requests.delete(key));
  requests.set(key, request);
  return request;
}

/** Keeps the newest part of a subagent's conversation complete, until the returned function is called. */
export function observeProviderSubagentTimeline({
  client,
  serverId,
  parentAgentId,
  subagentId,
  limit,
  reportError,
}: {
  client: Pick<DaemonClient, "fetchProviderSubagentTimeline">;
  serverId: string;
  parentAgentId: string;
  subagentId: string;
  limit: number;
  reportError: (error: unknown) => void;
}): () => void {
  const key = providerSubagentKey(serverId, parentAgentId, subagentId);
  const needsRefresh = () => providerSubagentStore.getState().timelines.get(key)?.needsRefresh === true;
  let isActive = true;
  let isFetching = false;

  async function refresh(): Promise<void> {
    if (!isActive || isFetching) return;
    isFetching = true;
    let isDone = false;
    try {
      const page = await client.fetchProviderSubagentTimeline(parentAgentId, subagentId, { direction: "tail", limit });
      if (isActive) providerSubagentStore.getState().replaceTimeline(serverId, page);
      isDone = true;
    } catch (error) {
      // Without a connection, the next item to come tries again.
      if (!(error instanceof DaemonConnectionError)) reportError(error);
    } finally {
      isFetching = false;
    }
    if (isDone && needsRefresh()) await refresh();
  }

  const unsubscribe = providerSubagentStore.subscribe(() => {
    if (needsRefresh()) void refresh();
  });
  void refresh();
  return () => {
    isActive = false;
    unsubscribe();
  };
}
