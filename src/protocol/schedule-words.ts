import type { ScheduleSummary, ScheduleTarget } from "./schedule-records.ts";

/** Its runs each have an agent of their own; the other kind talks to one that is there. */
export function isNewAgentSchedule<Schedule extends { target: ScheduleTarget }>(
  schedule: Schedule,
): schedule is Schedule & { target: Extract<ScheduleTarget, { type: "new-agent" }> } {
  return schedule.target.type === "new-agent";
}

export function scheduleProductName({ target }: Pick<ScheduleSummary, "target">): "schedule" | "heartbeat" {
  return target.type === "agent" ? "heartbeat" : "schedule";
}

export function resolveScheduleTitle(schedule: Pick<ScheduleSummary, "name" | "prompt" | "target">): string {
  const { name, prompt, target } = schedule;
  const title = target.type === "new-agent" ? target.config.title : null;
  const firstLine = prompt.split("\n").find((line) => line.trim());
  const given = [name, title, firstLine].map((text) => text?.trim()).find(Boolean);
  return given ?? `Untitled ${scheduleProductName(schedule)}`;
}
