/*
 * Loads the schedules of the saved hosts as one query and lays the changes still under way over
 * its result. Those changes live in a store of their own and are applied when the list is read;
 * nothing here writes them to the cache.
 */
import { useMemo } from "react";
import { useStore } from "zustand";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { useHostRuntimeConnectionStatuses } from "@/host-runtime/use-host-runtime";
import { nameHost } from "@/host-runtime/hosts/host-names";
import { useHosts } from "@/host-runtime/use-hosts";
import { useFetchQuery } from "@/replica/server-data/use-server-data";
import {
  fetchAggregatedSchedules,
  schedulesQueryKey,
  type AggregatedSchedule,
  type ScheduleHost,
} from "./fetch-schedules";
import { applyScheduleChanges, pendingScheduleChanges } from "./schedule-changes";

/**
 * "loading" means there is no answer yet, "connecting" that the answer was only that no host could
 * be asked so far.
 */
export type SchedulesLoadState =
  | { status: "connecting" | "loading" }
  | { status: "loaded"; data: readonly AggregatedSchedule[] };

/**
 * A loaded list can still come with `hostErrors`, so it may lack the schedules of the hosts named
 * there.
 */
export interface SchedulesView {
  loadState: SchedulesLoadState;
  hostErrors: readonly ScheduleHost[];
  isError: boolean;
  refetch: () => void;
}

/**
 * One shared array, so readers get the same value on each render while nothing is loaded.
 */
const noErrors: readonly ScheduleHost[] = [];

/** The schedules of all hosts. They are asked whenever this comes on screen, and when one of them comes or goes. */
export function useSchedules(): SchedulesView {
  const saved = useHosts();
  const serverIds = useMemo(() => saved.map(({ serverId }) => serverId), [saved]);
  const statuses = useHostRuntimeConnectionStatuses(serverIds);
  // The statuses are part of the key, for example "schedules", "a|b", "online|offline". When one
  // of them changes, the key does too, and the hosts are asked again.
  const { data, isError, refetch } = useFetchQuery({
    queryKey: [...schedulesQueryKey(serverIds), [...statuses.values()].join("|")],
    queryFn: () =>
      fetchAggregatedSchedules({
        hosts: saved.map(({ serverId }) => ({ serverId, serverName: nameHost(saved, serverId) })),
        runtime: getHostRuntimeStore(),
      }),
    dataShape: "list",
    staleTimeMs: 5000,
  });
  const changes = useStore(pendingScheduleChanges);
  const loaded = data?.status === "loaded" ? data : null;
  // A first fetch that fails also leaves "loading" here, so a reader has to look at `isError` as
  // well.
  const loadState: SchedulesLoadState = loaded
    ? { status: "loaded", data: applyScheduleChanges(loaded.data, changes) }
    : { status: data ? "connecting" : "loading" };
  return { loadState, hostErrors: loaded?.hostErrors ?? noErrors, isError, refetch: () => void refetch() };
}
