import { toErrorMessage } from "../../src/base/error-message.ts";
import type { ScheduleNewAgentConfigPatch, ScheduleTarget } from "../../src/protocol/schedule-records.ts";
import type { MessageFamily } from "../sessions/message-family.ts";

/** What went wrong comes back in the answer, beside nothing. */
async function answer<Record>(act: () => Record | Promise<Record>) {
  try {
    return { schedule: await act(), error: null };
  } catch (error) {
    return { schedule: null, error: toErrorMessage(error) };
  }
}

function patchTarget(target: ScheduleTarget, patch: ScheduleNewAgentConfigPatch): ScheduleTarget {
  if (target.type === "agent") throw new Error("A heartbeat's agent can't be changed here.");
  const given = Object.entries(patch).map(([name, value]) => [name, value ?? undefined]);
  return { ...target, config: { ...target.config, ...Object.fromEntries(given) } };
}

/** The agents of its runs bear its name, until they were given another. */
function renameTarget(target: ScheduleTarget, before: string | null, name: string | null): ScheduleTarget {
  if (target.type === "agent" || !before || target.config.title !== before) return target;
  return { ...target, config: { ...target.config, title: name } };
}

export const schedules: MessageFamily = {
  handlers: {
    "schedule/create": ({ prompt, name, cadence, target, maxRuns, expiresAt, runOnCreate }, { world }) =>
      answer(async () => {
        if (target.type !== "new-agent") world.agents.get(target.agentId);
        // An agent that schedules itself is one that is there.
        const stored: ScheduleTarget = target.type === "self" ? { type: "agent", agentId: target.agentId } : target;
        const schedule = world.schedules.create({ prompt, name, cadence, target: stored, maxRuns, expiresAt });
        // The schedule is there all the same, and knows why its first run has failed.
        if (runOnCreate) await world.schedules.runOnce(schedule.summary.id).catch(() => {});
        return schedule.summary;
      }),
    "schedule/list": (_, { world }) => ({ schedules: world.schedules.summaries, error: null }),
    "schedule/inspect": ({ scheduleId }, { world }) => answer(() => world.schedules.get(scheduleId).stored),
    async "schedule/logs"({ scheduleId }, { world }) {
      const { schedule, error } = await answer(() => world.schedules.get(scheduleId).stored);
      return { runs: schedule?.runs ?? [], error };
    },
    "schedule/pause": ({ scheduleId }, { world }) => answer(() => world.schedules.pause(scheduleId).summary),
    "schedule/resume": ({ scheduleId }, { world }) => answer(() => world.schedules.resume(scheduleId).summary),
    async "schedule/delete"({ scheduleId }, { world }) {
      const error = await world.schedules.delete(scheduleId).then(() => null, toErrorMessage);
      return { scheduleId, error };
    },
    "schedule/run-once": ({ scheduleId }, { world }) =>
      answer(async () => (await world.schedules.runOnce(scheduleId)).stored),
    "schedule/update": ({ scheduleId, name, prompt, cadence, newAgentConfig, maxRuns, expiresAt }, { world }) =>
      answer(() => {
        const before = world.schedules.get(scheduleId).summary;
        const newName = name === undefined ? before.name : name?.trim() || null;
        const target = renameTarget(before.target, before.name, newName);
        const schedule = world.schedules.update(scheduleId, {
          name: newName,
          ...(prompt !== undefined && { prompt }),
          ...(cadence && { cadence }),
          target: newAgentConfig ? patchTarget(target, newAgentConfig) : target,
          ...(maxRuns !== undefined && { maxRuns }),
          ...(expiresAt !== undefined && { expiresAt }),
        });
        return schedule.stored;
      }),
  },
};
