import { formatTimeAgo } from "@/base/time-text";
import { formatCadence } from "@/protocol/schedule-cadence";
import { formatNextRun } from "@/protocol/schedule-words";
import type { AggregatedSchedule } from "./fetch-schedules";
import type { ScheduleDisplayState } from "./resolve-schedule";

const badges = {
  active: { label: "Active", variant: "success" },
  paused: { label: "Paused", variant: "muted" },
  expired: { label: "Expired", variant: "muted" },
  finished: { label: "Finished", variant: "muted" },
  targetGone: { label: "Target gone", variant: "error" },
} as const;

export const stateBadge = (state: ScheduleDisplayState) => badges[state];

/** When it runs, and when it has. With several hosts it begins with the name of its own. */
export function buildMeta(
  { cadence, createdAt, lastRunAt, nextRunAt }: AggregatedSchedule,
  state: ScheduleDisplayState,
  serverName: string,
  singleHost = false,
): string {
  const nextRun = state === "active" && formatNextRun(nextRunAt);
  const parts = [
    !singleHost && serverName,
    formatCadence(cadence),
    `Created ${formatTimeAgo(new Date(createdAt))}`,
    lastRunAt ? `Last run ${formatTimeAgo(new Date(lastRunAt))}` : "Never run",
    nextRun && `Next run ${nextRun}`,
  ];
  return parts.filter(Boolean).join(" · ");
}
