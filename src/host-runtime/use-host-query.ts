import { useQuery, type UseQueryResult } from "@tanstack/react-query";
import { use } from "react";
import { IsPanelActiveContext } from "@/device/panel-activity";
import {
  fetchQueryOptions,
  replicaQueryOptions,
  type FetchQueryOptions,
  type ReplicaQueryOptions,
} from "@/replica/server-data/use-server-data";
import { useHostRuntimeIsConnected } from "./use-host-runtime";

/** The host tells of every change, or the query says how long an answer is good for. */
type Form<Fetched, Data> =
  | (ReplicaQueryOptions<Fetched, Data> & { isPushed: true })
  | (FetchQueryOptions<Fetched, Data> & { isPushed?: never });

export type HostQueryOptions<Fetched, Data = Fetched> = Form<Fetched, Data> & { enabled?: boolean };

/**
 * Whether the host is connected and the panel that asks is on screen. `useHostQuery` looks at this by itself; call it
 * for queries that need another hook, such as several at once.
 */
export function useCanAskHost(serverId: string): boolean {
  const isConnected = useHostRuntimeIsConnected(serverId);
  return use(IsPanelActiveContext) && isConnected;
}

/**
 * A question to a host: its `queryFn` takes the client from `requireClient`. It is asked only while the host is connected
 * and the panel can be seen; until then, what is known already is there. A hidden panel draws nothing for it.
 */
export function useHostQuery<Fetched, Data = Fetched>(
  serverId: string,
  { enabled = true, ...query }: HostQueryOptions<Fetched, Data>,
): UseQueryResult<Data> {
  const isActive = use(IsPanelActiveContext);
  const canAsk = useCanAskHost(serverId);
  const form = query.isPushed ? replicaQueryOptions(query) : fetchQueryOptions(query);
  return useQuery({ ...form, enabled: enabled && canAsk, ...(!isActive && { notifyOnChangeProps: [] }) });
}
