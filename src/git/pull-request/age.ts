/*
 * Words the time since a date in the largest unit that fits, and says with it how finely that
 * wording changes.
 */
import type { CompactTimeAgo } from "@/base/compact-time-ago";
import { i18n } from "@/i18n/i18n";
import { formatTimeSpan } from "@/i18n/time-ago";

/**
 * Must stay in ascending order, since the last step that fits is taken. Months count as 30 days
 * and years as 365, so 364 days are still 12 months.
 */
const steps = [
  { size: 60_000, unit: "minutes", resolution: "minute" },
  { size: 3_600_000, unit: "hours", resolution: "hour" },
  { size: 86_400_000, unit: "days", resolution: "day" },
  { size: 30 * 86_400_000, unit: "months", resolution: "day" },
  { size: 365 * 86_400_000, unit: "years", resolution: "day" },
] as const;

/** How long ago something was said, as forges write it: "3d ago", "2mo ago". */
export function describeAge(date: Date, now = Date.now()): CompactTimeAgo {
  const elapsed = now - date.getTime();
  const step = steps.findLast(({ size }) => elapsed >= size);
  const { t } = i18n;
  // Under a minute no step fits, nor for a date in the future, where the elapsed time is negative.
  if (!step) return { label: t("common.time.justNow"), resolution: "minute" };
  // Rounded down: 45 days are 1.5 months and read as 1.
  const time = formatTimeSpan(Math.floor(elapsed / step.size), step.unit, t);
  return { label: t("common.time.ago", { time }), resolution: step.resolution };
}

export const formatAge = (createdAt: number, now?: number): string => describeAge(new Date(createdAt), now).label;
