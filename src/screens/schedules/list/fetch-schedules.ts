import type { HostRuntimeStore } from "@/host-runtime/store/host-runtime-store";
import type { ScheduleSummary } from "@/protocol/schedule-records";
import { schedulesQueryBaseKey } from "@/replica/server-data/query-keys";
import { requireClient } from "@/session/require-client";

export interface ScheduleHost {
  serverId: string;
  serverName: string;
}

/** Known by its host and its id together. */
export type AggregatedSchedule = ScheduleSummary & ScheduleHost;

export type AggregatedSchedulesResult =
  | { status: "connecting" }
  | { status: "loaded"; data: AggregatedSchedule[]; /** Those without their part. */ hostErrors: ScheduleHost[] };

/** For each host, in milliseconds: one that hangs holds up the others. */
const patience = 8000;

export function schedulesQueryKey(serverIds: readonly string[]) {
  return [...schedulesQueryBaseKey, serverIds.toSorted().join("|")] as const;
}

/** The schedules of all hosts that can be reached. One that is being connected is left out, and brings the next look. */
export async function fetchAggregatedSchedules({
  hosts,
  runtime,
}: {
  hosts: readonly ScheduleHost[];
  runtime: Pick<HostRuntimeStore, "getSnapshot">;
}): Promise<AggregatedSchedulesResult> {
  const statusOf = ({ serverId }: ScheduleHost) => runtime.getSnapshot(serverId)?.connectionStatus ?? "connecting";
  const settled = hosts.filter((host) => statusOf(host) !== "connecting");
  const isAnyOnline = settled.some((host) => statusOf(host) === "online");
  if (settled.length < hosts.length && !isAnyOnline) return { status: "connecting" };

  const answers = await Promise.all(
    settled.map(async (host) => (statusOf(host) === "online" ? fetchFrom(host) : null)),
  );
  return {
    status: "loaded",
    data: answers.flatMap((schedules) => schedules ?? []),
    hostErrors: settled.filter((_, index) => answers[index] === null),
  };
}

/** Null when that fails. */
async function fetchFrom(host: ScheduleHost): Promise<AggregatedSchedule[] | null> {
  try {
    const { schedules, error } = await requireClient(host.serverId).scheduleList(undefined, patience);
    if (error) throw new Error(error);
    return schedules.map((schedule) => ({ ...schedule, ...host }));
  } catch (error) {
    console.warn(`[Schedules] ${host.serverName} could not be asked.`, error);
    return null;
  }
}
