import { validateCron } from "./cron-expression.ts";
import type { ScheduleCadence } from "./schedule-records.ts";

type CronCadence = Extract<ScheduleCadence, { type: "cron" }>;

const INTERVAL_UNITS = {
  minutes: { ms: 60_000, noun: "minute" },
  hours: { ms: 3_600_000, noun: "hour" },
  days: { ms: 86_400_000, noun: "day" },
} as const;
export type IntervalUnit = keyof typeof INTERVAL_UNITS;

export const CADENCE_PRESET_OPTIONS = [
  { id: "every-minute", label: "Every minute", expression: "* * * * *" },
  { id: "every-hour", label: "Every hour", expression: "0 * * * *" },
  { id: "daily-9", label: "Daily 9:00", expression: "0 9 * * *" },
  { id: "weekdays-9", label: "Weekdays 9:00", expression: "0 9 * * 1-5" },
  { id: "mondays-9", label: "Mondays 9:00", expression: "0 9 * * 1" },
] as const;
export const CUSTOM_CRON_PRESET_ID = "custom";
export type CronPresetId = (typeof CADENCE_PRESET_OPTIONS)[number]["id"] | typeof CUSTOM_CRON_PRESET_ID;

const dayNames = ["Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"];
const dayPhrases: Record<string, string> = {
  "*": "Daily",
  "1-5": "Weekdays",
  "0,6": "Weekends",
  "6,0": "Weekends",
  ...Object.fromEntries(dayNames.map((name, day) => [day, `${name}s`])),
};

/** The largest unit in which the interval is a whole number. */
export function everyMsToParts(ms: number): { value: number; unit: IntervalUnit } {
  if (!Number.isFinite(ms) || ms <= 0) return { value: 1, unit: "hours" };
  for (const unit of ["days", "hours"] as const) {
    const value = ms / INTERVAL_UNITS[unit].ms;
    if (Number.isInteger(value)) return { value, unit };
  }
  return { value: Math.max(1, Math.round(ms / INTERVAL_UNITS.minutes.ms)), unit: "minutes" };
}

export function partsToEveryMs(value: number, unit: IntervalUnit): number {
  const count = Number.isFinite(value) ? Math.max(1, Math.round(value)) : 1;
  return count * INTERVAL_UNITS[unit].ms;
}

/** What the expression means in words; null for one that takes more words than fit in a row. */
export function describeCron({ expression, timezone = "UTC" }: Omit<CronCadence, "type">): string | null {
  if (validateCron(expression)) return null;
  const [minute = "", hour = "", dayOfMonth, month, dayOfWeek = ""] = expression.trim().split(/\s+/);
  const isEveryDate = dayOfMonth === "*" && month === "*";
  if (isEveryDate && minute === "*" && hour === "*" && dayOfWeek === "*") return "Every minute";
  if (!isEveryDate || !isNumber(minute)) return null;
  if (hour === "*") {
    if (dayOfWeek !== "*") return null;
    return Number(minute) === 0 ? "Every hour" : `Every hour at :${padNumber(minute)}`;
  }
  const days = dayPhrases[dayOfWeek];
  if (!isNumber(hour) || !days) return null;
  return `${days} at ${padNumber(hour)}:${padNumber(minute)} ${timezone}`;
}

const isNumber = (text: string) => /^\d+$/.test(text);
const padNumber = (text: string) => String(Number(text)).padStart(2, "0");

export function formatCadence(cadence: ScheduleCadence): string {
  if (cadence.type === "cron") return describeCron(cadence) ?? cadence.expression;
  const { value, unit } = everyMsToParts(cadence.everyMs);
  return `Every ${value} ${INTERVAL_UNITS[unit].noun}${value === 1 ? "" : "s"}`;
}

export function resolveCronPresetId({ expression }: Pick<CronCadence, "expression">): CronPresetId {
  const preset = CADENCE_PRESET_OPTIONS.find((option) => option.expression === expression.trim());
  return preset?.id ?? CUSTOM_CRON_PRESET_ID;
}

export function resolveCronPresetDisplay(cadence: Pick<CronCadence, "expression">): { label: string } {
  const id = resolveCronPresetId(cadence);
  return { label: CADENCE_PRESET_OPTIONS.find((option) => option.id === id)?.label ?? "Custom cron" };
}

/** The cadence as the form edits it. An interval that no expression has becomes the nearest that one can say. */
export function normalizeScheduleFormCadence(cadence: ScheduleCadence, timezone: string): CronCadence {
  if (cadence.type === "every") {
    return { type: "cron", expression: everyMsToCronExpression(cadence.everyMs), timezone };
  }
  return cadence.timezone ? cadence : { ...cadence, timezone };
}

export function everyMsToCronExpression(ms: number): string {
  const { value, unit } = everyMsToParts(ms);
  const stepUpTo = (largest: number) => `*/${Math.min(value, largest)}`;
  if (unit === "minutes") return value === 1 ? "* * * * *" : `${stepUpTo(59)} * * * *`;
  if (unit === "hours") return value === 1 ? "0 * * * *" : `0 ${stepUpTo(23)} * * *`;
  return value === 1 ? "0 9 * * *" : `0 9 ${stepUpTo(31)} * *`;
}
