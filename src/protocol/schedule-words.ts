import type { ScheduleSummary, ScheduleTarget } from "./schedule-records.ts";

/** Its runs each have an agent of their own; the other kind talks to one that is there. */
export function isNewAgentSchedule<Schedule extends { target: ScheduleTarget }>(
  schedule: Schedule,
): schedule is Schedule & { target: Extract<ScheduleTarget, { type: "new-agent" }> } {
  return schedule.target.type === "new-agent";
}

export function scheduleProductName({ target }: Pick<ScheduleSummary, "target">): "Schedule" | "Heartbeat" {
  return target.type === "agent" ? "Heartbeat" : "Schedule";
}

export function resolveScheduleTitle(schedule: Pick<ScheduleSummary, "name" | "prompt" | "target">): string {
  const { name, prompt, target } = schedule;
  const title = target.type === "new-agent" ? target.config.title : null;
  const firstLine = prompt.split("\n").find((line) => line.trim());
  const given = [name, title, firstLine].map((text) => text?.trim()).find(Boolean);
  return given ?? `Untitled ${scheduleProductName(schedule).toLowerCase()}`;
}

/** "soon" or "in 5m"; nothing without a time. */
export function formatNextRun(time: string | null | undefined): string {
  const wait = Date.parse(time ?? "") - Date.now();
  if (Number.isNaN(wait)) return "";
  if (wait < 60_000) return "soon";
  // The unit comes first, so the last minute before an hour reads "in 60m".
  if (wait < 3_600_000) return `in ${Math.round(wait / 60_000)}m`;
  if (wait < 86_400_000) return `in ${Math.round(wait / 3_600_000)}h`;
  return `in ${Math.round(wait / 86_400_000)}d`;
}
