/*
 * Gathers what the table needs to know of hosts, agents and projects and has `buildScheduleRows`
 * make the rows from it. The rows are built on each render, then go through `useStableValue`, so
 * that an equal outcome doesn't draw the table again.
 */
import { useMemo } from "react";
import { useTranslation } from "react-i18next";
import { useAggregatedAgents } from "@/host-runtime/across-hosts/use-aggregated-agents";
import { useProjects } from "@/host-runtime/across-hosts/use-projects";
import type { HostRuntimeSnapshot } from "@/host-runtime/connection/host-runtime-snapshot";
import { useHostValues } from "@/host-runtime/use-host-runtime";
import { useHosts } from "@/host-runtime/use-hosts";
import { useStableValue } from "@/ui/use-stable-value";
import type { AggregatedSchedule } from "./fetch-schedules";
import type { ScheduleBucket } from "./resolve-schedule";
import { buildScheduleRows, type ScheduleListRow } from "./schedule-rows";

/**
 * No snapshot counts as not loaded.
 */
const hasLoadedAgents = (snapshot: HostRuntimeSnapshot | null) => snapshot?.hasEverLoadedAgentDirectory === true;

/** The rows of the table. `hostId` null: of all hosts. */
export function useScheduleRows(
  schedules: readonly AggregatedSchedule[],
  bucket: ScheduleBucket,
  hostId: string | null,
): readonly ScheduleListRow[] {
  const { t } = useTranslation();
  const hosts = useHosts();
  const serverIds = useMemo(() => hosts.map(({ serverId }) => serverId), [hosts]);
  const areAgentsLoaded = useHostValues(serverIds, hasLoadedAgents);
  // Archived agents are included because a schedule may still point at one.
  const { agents } = useAggregatedAgents({ includeArchived: true });
  const { projects } = useProjects();
  // Pairs the two lists by position: ids "a" and "b" with true and false leave only "a". Rows need
  // this to tell an agent that is gone from one not yet reported.
  const hostsWithAgents = new Set(serverIds.filter((_, index) => areAgentsLoaded[index]));
  // Also true while there is no host at all.
  const singleHost = hosts.length <= 1;
  // Agents report all the time, and mostly what no row shows.
  return useStableValue(
    buildScheduleRows({ schedules, bucket, hostId, agents, projects, singleHost, hostsWithAgents, t }),
  );
}
