import type { TFunction } from "i18next";
import { i18n } from "./i18n";

type Unit = "seconds" | "minutes" | "hours" | "days" | "months" | "years";

/** "5m", for a line with little room. */
export function formatTimeSpan(count: number, unit: Unit, t: TFunction): string {
  return t(`common.time.${unit}`, { count });
}

/** "5m ago", for a list or a label. After a week the day itself. */
export function formatTimeAgo(date: Date, t: TFunction, now = new Date()): string {
  const seconds = Math.floor((now.getTime() - date.getTime()) / 1000);
  if (seconds < 10) return t("common.time.justNow");
  const minutes = Math.floor(seconds / 60);
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  if (days >= 7) return date.toLocaleDateString(i18n.language, { month: "short", day: "numeric" });
  const spans = [
    [days, "days"],
    [hours, "hours"],
    [minutes, "minutes"],
  ] as const;
  const [count, unit] = spans.find(([length]) => length > 0) ?? ([seconds, "seconds"] as const);
  return t("common.time.ago", { time: formatTimeSpan(count, unit, t) });
}
