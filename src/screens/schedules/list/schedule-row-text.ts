import type { TFunction } from "i18next";
import { formatTimeAgo, formatTimeSpan } from "@/i18n/time-ago";
import type { ScheduleRun } from "@/protocol/schedule-records";
import { formatCadence } from "../cadence-text";
import type { AggregatedSchedule } from "./fetch-schedules";
import type { ScheduleDisplayState } from "./resolve-schedule";

export const badgeVariants = {
  active: "success",
  paused: "muted",
  expired: "muted",
  finished: "muted",
  targetGone: "error",
} as const satisfies Record<ScheduleDisplayState, string>;

/** "Next run soon" or "Next run in 5m"; nothing without a time. */
export function describeNextRun(time: string | null, t: TFunction): string | null {
  const wait = Date.parse(time ?? "") - Date.now();
  if (Number.isNaN(wait)) return null;
  if (wait < 60_000) return t("schedules.row.nextRunSoon");
  // The unit comes first, so the last minute before an hour reads "in 60m".
  const units = [
    ["minutes", 60_000, 3_600_000],
    ["hours", 3_600_000, 86_400_000],
    ["days", 86_400_000, Infinity],
  ] as const;
  const [unit, length] = units.find(([, , end]) => wait < end)!;
  return t("schedules.row.nextRunIn", { wait: formatTimeSpan(Math.round(wait / length), unit, t) });
}

/** Why the last run failed, in a few words; nothing for one that did not. */
export function describeFailure(run: ScheduleRun | null, t: TFunction): string | null {
  if (run?.status !== "failed") return null;
  const reason = run.error?.split("\n").find((line) => line.trim());
  return reason ? t("schedules.row.lastRunFailedBecause", { reason }) : t("schedules.row.lastRunFailed");
}

/** When it runs, and when it has. With several hosts it begins with the name of its own. */
export function buildMeta(
  t: TFunction,
  { cadence, createdAt, lastRunAt, nextRunAt }: AggregatedSchedule,
  state: ScheduleDisplayState,
  serverName: string,
  singleHost = false,
): string {
  const nextRun = state === "active" && describeNextRun(nextRunAt, t);
  const parts = [
    !singleHost && serverName,
    formatCadence(cadence, t),
    t("schedules.row.created", { time: formatTimeAgo(new Date(createdAt), t) }),
    lastRunAt
      ? t("schedules.row.lastRun", { time: formatTimeAgo(new Date(lastRunAt), t) })
      : t("schedules.row.neverRun"),
    nextRun,
  ];
  return parts.filter(Boolean).join(" · ");
}
