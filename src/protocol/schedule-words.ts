import type { ScheduleSummary, ScheduleTarget } from "./schedule-records.ts";

/** Whether each run gets an agent of its own. The other kind of schedule talks to an agent that is there already. */
export function isNewAgentSchedule<Schedule extends { target: ScheduleTarget }>(
  schedule: Schedule,
): schedule is Schedule & { target: Extract<ScheduleTarget, { type: "new-agent" }> } {
  return schedule.target.type === "new-agent";
}

export function scheduleProductName({ target }: Pick<ScheduleSummary, "target">): "schedule" | "heartbeat" {
  return target.type === "agent" ? "heartbeat" : "schedule";
}

type Titled = Pick<ScheduleSummary, "name" | "prompt" | "target">;

/** What there is to call it by. */
export function findScheduleTitle({ name, prompt, target }: Titled): string | undefined {
  const title = target.type === "new-agent" ? target.config.title : null;
  const firstLine = prompt.split("\n").find((line) => line.trim());
  return [name, title, firstLine].map((text) => text?.trim()).find(Boolean);
}

export function resolveScheduleTitle(schedule: Titled): string {
  return findScheduleTitle(schedule) ?? `Untitled ${scheduleProductName(schedule)}`;
}
