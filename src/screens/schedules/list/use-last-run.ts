import { queryClient } from "@/base/query-client";
import { useHostQuery } from "@/host-runtime/use-host-query";
import type { ScheduleRun } from "@/protocol/schedule-records";
import { schedulesQueryBaseKey } from "@/replica/server-data/query-keys";
import { requireClient } from "@/session/require-client";
import type { AggregatedSchedule } from "./fetch-schedules";

/** In milliseconds. Nothing tells of a run's end. */
const RUNNING_CHECK_MS = 10_000;

function findLatest(runs: readonly ScheduleRun[]): ScheduleRun | null {
  return runs.toSorted((one, other) => Date.parse(one.startedAt) - Date.parse(other.startedAt)).at(-1) ?? null;
}

/** How a schedule's last run went. Once that has ended, the host is asked no more until there is another. */
export function useLastRun({ serverId, id, lastRunAt }: AggregatedSchedule): ScheduleRun | null {
  const queryKey = ["scheduleLastRun", serverId, id, lastRunAt];
  const { data } = useHostQuery(serverId, {
    queryKey,
    queryFn: async () => {
      const { runs, error } = await requireClient(serverId).scheduleLogs({ id });
      if (error) throw new Error(error);
      const run = findLatest(runs);
      const wasRunning = queryClient.getQueryData<ScheduleRun | null>(queryKey)?.status === "running";
      // Only now the host says again when the next one is.
      if (wasRunning && run?.status !== "running")
        void queryClient.invalidateQueries({ queryKey: schedulesQueryBaseKey });
      return run;
    },
    dataShape: "value",
    immutableWhen: (run) => run?.status !== "running",
    refetchInterval: ({ state }) => state.data?.status === "running" && RUNNING_CHECK_MS,
    enabled: lastRunAt !== null,
  });
  return data ?? null;
}
