import { createStore } from "zustand/vanilla";
import { queryClient } from "@/base/query-client";
import type { DaemonClient } from "@/client/daemon-client";
import { DaemonConnectionError, RequestNotSentError } from "@/client/errors";
import { schedulesQueryBaseKey } from "@/replica/server-data/query-keys";
import { requireClient } from "@/session/require-client";
import { whenHostIsOnline } from "@/session/sending/wait-for-host";
import type { CreateScheduleInput, UpdateScheduleInput } from "../form/schedule-request";
import type { AggregatedSchedule, AggregatedSchedulesResult } from "./fetch-schedules";

export interface ScheduleReference {
  serverId: string;
  id: string;
}

/** What a change makes of a schedule: null removes it. */
interface PendingChange extends ScheduleReference {
  show: (schedule: AggregatedSchedule) => AggregatedSchedule | null;
}

/**
 * What the person has changed and the list that hosts gave does not show yet. It lies over every list, whichever hosts
 * that was fetched from, so that a change is seen at once and a refused one leaves no trace.
 */
export const pendingScheduleChanges = createStore<readonly PendingChange[]>(() => []);

export function applyScheduleChanges(
  schedules: readonly AggregatedSchedule[],
  changes: readonly PendingChange[],
): readonly AggregatedSchedule[] {
  if (changes.length === 0) return schedules;
  return schedules.flatMap((schedule) => {
    let shown: AggregatedSchedule | null = schedule;
    for (const { serverId, id, show } of changes) {
      if (shown && shown.serverId === serverId && shown.id === id) shown = show(shown);
    }
    return shown ?? [];
  });
}

type Request = (client: DaemonClient) => Promise<{ error: string | null }>;

/** Fails with what the host has to say. */
async function ask(serverId: string, request: Request): Promise<void> {
  const { error } = await request(requireClient(serverId));
  if (error) throw new Error(error);
}

const fetchAnew = () => queryClient.invalidateQueries({ queryKey: schedulesQueryBaseKey });

/** For what only the host can show. */
async function askAndFetch(serverId: string, request: Request): Promise<void> {
  try {
    await ask(serverId, request);
  } finally {
    void fetchAnew();
  }
}

/** For what is shown at once. */
async function change(reference: ScheduleReference, show: PendingChange["show"], request: Request): Promise<void> {
  const pending = { ...reference, show };
  const end = () => pendingScheduleChanges.setState((changes) => changes.filter((each) => each !== pending), true);
  pendingScheduleChanges.setState((changes) => [...changes, pending], true);
  try {
    await ask(reference.serverId, request);
  } catch (error) {
    end();
    void fetchAnew();
    throw error;
  }
  // For lists that are not on screen now, and for when the hosts can't be asked again.
  queryClient.setQueriesData<AggregatedSchedulesResult>({ queryKey: schedulesQueryBaseKey }, (result) =>
    result?.status === "loaded" ? { ...result, data: [...applyScheduleChanges(result.data, [pending])] } : undefined,
  );
  void fetchAnew().finally(end);
}

/** A schedule that is made twice runs twice, so nobody is told to try again while it may be there. */
export function createSchedule(serverId: string, input: CreateScheduleInput): Promise<void> {
  const lists = queryClient.getQueriesData<AggregatedSchedulesResult>({ queryKey: schedulesQueryBaseKey });
  const schedules = lists.flatMap(([, result]) => (result?.status === "loaded" ? result.data : []));
  // Another host may give the same ids.
  const known = new Set(schedules.filter((schedule) => schedule.serverId === serverId).map(({ id }) => id));
  return askAndFetch(serverId, async (client) => {
    try {
      return await client.scheduleCreate(input);
    } catch (error) {
      if (!(error instanceof DaemonConnectionError) || error instanceof RequestNotSentError) throw error;
      const host = await whenHostIsOnline(serverId);
      const { schedules: found } = (await host?.scheduleList()) ?? { schedules: [] };
      const isMade = found.some(
        ({ id, prompt, name }) => !known.has(id) && prompt === input.prompt && name === (input.name ?? null),
      );
      if (isMade) return { error: null };
      throw error;
    }
  });
}

export const updateSchedule = (serverId: string, input: UpdateScheduleInput): Promise<void> =>
  askAndFetch(serverId, (client) => client.scheduleUpdate(input));

/** Resolves when the run has begun. */
export const runScheduleNow = ({ serverId, id }: ScheduleReference): Promise<void> =>
  askAndFetch(serverId, (client) => client.scheduleRunOnce({ id }));

export function pauseSchedule(reference: ScheduleReference): Promise<void> {
  const paused = { status: "paused" as const, pausedAt: new Date().toISOString() };
  return change(
    reference,
    (schedule) => ({ ...schedule, ...paused }),
    (client) => client.schedulePause({ id: reference.id }),
  );
}

export const resumeSchedule = (reference: ScheduleReference): Promise<void> =>
  change(
    reference,
    (schedule) => ({ ...schedule, status: "active", pausedAt: null }),
    (client) => client.scheduleResume({ id: reference.id }),
  );

export const deleteSchedule = (reference: ScheduleReference): Promise<void> =>
  change(
    reference,
    () => null,
    (client) => client.scheduleDelete({ id: reference.id }),
  );
