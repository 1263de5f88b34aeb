import type { ClientCore } from "../client-core.ts";
import type { FieldsOf } from "../message-types.ts";
import { createAsk } from "./ask.ts";

interface ScheduleReference {
  id: string;
  requestId?: string;
}

/** What went wrong is in the answer's `error`. */
export function scheduleOperations({ requests }: ClientCore) {
  const ask = createAsk(requests);

  return {
    scheduleCreate({ requestId, ...schedule }: FieldsOf<"schedule/create"> & { requestId?: string }) {
      const { name, expiresAt } = schedule;
      const given = { ...schedule, name: name || undefined, expiresAt: expiresAt || undefined };
      return ask({ type: "schedule/create", ...given }, requestId);
    },
    scheduleList: (requestId?: string, timeout?: number) => ask({ type: "schedule/list" }, requestId, timeout),
    scheduleInspect: ({ id, requestId }: ScheduleReference) =>
      ask({ type: "schedule/inspect", scheduleId: id }, requestId),
    scheduleLogs: ({ id, requestId }: ScheduleReference) => ask({ type: "schedule/logs", scheduleId: id }, requestId),
    schedulePause: ({ id, requestId }: ScheduleReference) => ask({ type: "schedule/pause", scheduleId: id }, requestId),
    scheduleResume: ({ id, requestId }: ScheduleReference) =>
      ask({ type: "schedule/resume", scheduleId: id }, requestId),
    scheduleDelete: ({ id, requestId }: ScheduleReference) =>
      ask({ type: "schedule/delete", scheduleId: id }, requestId),
    scheduleRunOnce: ({ id, requestId }: ScheduleReference) =>
      ask({ type: "schedule/run-once", scheduleId: id }, requestId),
    /** A null clears the value, an absent field keeps it. */
    scheduleUpdate: ({ id, requestId, ...change }: ScheduleReference & FieldsOf<"schedule/update", "scheduleId">) =>
      ask({ type: "schedule/update", scheduleId: id, ...change }, requestId),
  };
}
