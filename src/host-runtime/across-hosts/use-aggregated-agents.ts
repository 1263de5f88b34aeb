/*
 * Binds the agents' selector to the session store and adds loading flags and a refresh for React
 * components. The saved hosts give the server ids, which drive both the demand for directories and
 * the flags.
 */
import { useMemo } from "react";
import { useSessionStore } from "@/session/use-session-store";
import type { HostRuntimeSnapshot } from "../connection/host-runtime-snapshot";
import { nameHost } from "../hosts/host-names";
import { useHostValues } from "../use-host-runtime";
import { useHosts } from "../use-hosts";
import { createAggregatedAgentsSelector, type AggregatedAgent } from "./aggregated-agents";
import { refreshDirectories, useDirectoryDemand } from "./use-directory-demand";

export interface AggregatedAgentsView {
  agents: readonly AggregatedAgent[];
  isLoading: boolean;
  /** Loading, with nothing to show yet. */
  isInitialLoad: boolean;
  isRevalidating: boolean;
  refreshAll: () => void;
}

/**
 * One constant list, because the demand's effect runs again whenever it gets another array.
 */
const nobody: readonly string[] = [];

/**
 * A host without a snapshot counts as loading, not as one without agents.
 */
export function isFetchingAgents(snapshot: HostRuntimeSnapshot | null): boolean {
  const status = snapshot?.agentDirectoryStatus ?? "initial_loading";
  return status === "initial_loading" || status === "revalidating";
}

/** The agents of all hosts. Without `demand` they are shown as they are, and nothing is fetched for it. */
export function useAggregatedAgents({ includeArchived = false, demand = true } = {}): AggregatedAgentsView {
  const hosts = useHosts();
  const serverIds = useMemo(() => hosts.map(({ serverId }) => serverId), [hosts]);
  const demanded = demand ? serverIds : nobody;
  useDirectoryDemand(demanded);
  // The selector remembers its last list, so it is made anew only when its options change. A new
  // one on each render would lose that memory.
  const select = useMemo(() => {
    const named = hosts.map(({ serverId }) => ({ serverId, label: nameHost(hosts, serverId) }));
    return createAggregatedAgentsSelector({ hosts: named, includeArchived });
  }, [hosts, includeArchived]);
  const agents = useSessionStore(select);
  const isLoading = useHostValues(serverIds, isFetchingAgents).includes(true);
  return {
    agents,
    isLoading,
    isInitialLoad: isLoading && agents.length === 0,
    isRevalidating: isLoading && agents.length > 0,
    // Without `demand` the list is empty and this does nothing.
    refreshAll: () => refreshDirectories(demanded),
  };
}
