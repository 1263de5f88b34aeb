import { findCronProblem } from "./cron-expression.ts";
import type { ScheduleCadence } from "./schedule-records.ts";

export type CronCadence = Extract<ScheduleCadence, { type: "cron" }>;

const UNIT_MS = { minutes: 60_000, hours: 3_600_000, days: 86_400_000 } as const;
export type IntervalUnit = keyof typeof UNIT_MS;

export const CADENCE_PRESET_OPTIONS = [
  { id: "every-minute", expression: "* * * * *" },
  { id: "every-hour", expression: "0 * * * *" },
  { id: "daily-9", expression: "0 9 * * *" },
  { id: "weekdays-9", expression: "0 9 * * 1-5" },
  { id: "mondays-9", expression: "0 9 * * 1" },
] as const;
export const CUSTOM_CRON_PRESET_ID = "custom";
export type CronPresetId = (typeof CADENCE_PRESET_OPTIONS)[number]["id"] | typeof CUSTOM_CRON_PRESET_ID;

const dayNames = ["sundays", "mondays", "tuesdays", "wednesdays", "thursdays", "fridays", "saturdays"] as const;
type DayPhrase = "daily" | "weekdays" | "weekends" | (typeof dayNames)[number];
const dayPhrases: Record<string, DayPhrase> = {
  "*": "daily",
  "1-5": "weekdays",
  "0,6": "weekends",
  "6,0": "weekends",
  ...Object.fromEntries(dayNames.map((name, day) => [day, name])),
};

/** What an expression means, for the app to put into words. */
export interface CronPhrase {
  phrase: "everyMinute" | "everyHour" | "everyHourAt" | DayPhrase;
  /** "09:00 UTC", or ":05" of every hour. */
  time?: string;
}

/** The largest unit in which the interval is a whole number. */
export function everyMsToParts(ms: number): { value: number; unit: IntervalUnit } {
  if (!Number.isFinite(ms) || ms <= 0) return { value: 1, unit: "hours" };
  for (const unit of ["days", "hours"] as const) {
    const value = ms / UNIT_MS[unit];
    if (Number.isInteger(value)) return { value, unit };
  }
  return { value: Math.max(1, Math.round(ms / UNIT_MS.minutes)), unit: "minutes" };
}

export function partsToEveryMs(value: number, unit: IntervalUnit): number {
  const count = Number.isFinite(value) ? Math.max(1, Math.round(value)) : 1;
  return count * UNIT_MS[unit];
}

/** Null for an expression that takes more words than fit in a row. */
export function readCronPhrase({ expression, timezone = "UTC" }: Omit<CronCadence, "type">): CronPhrase | null {
  if (findCronProblem(expression)) return null;
  const [minute = "", hour = "", dayOfMonth, month, dayOfWeek = ""] = expression.trim().split(/\s+/);
  const isEveryDate = dayOfMonth === "*" && month === "*";
  if (isEveryDate && minute === "*" && hour === "*" && dayOfWeek === "*") return { phrase: "everyMinute" };
  if (!isEveryDate || !isNumber(minute)) return null;
  if (hour === "*") {
    if (dayOfWeek !== "*") return null;
    return Number(minute) === 0 ? { phrase: "everyHour" } : { phrase: "everyHourAt", time: `:${padNumber(minute)}` };
  }
  const phrase = dayPhrases[dayOfWeek];
  if (!isNumber(hour) || !phrase) return null;
  return { phrase, time: `${padNumber(hour)}:${padNumber(minute)} ${timezone}` };
}

const isNumber = (text: string) => /^\d+$/.test(text);
const padNumber = (text: string) => String(Number(text)).padStart(2, "0");

export function resolveCronPresetId({ expression }: Pick<CronCadence, "expression">): CronPresetId {
  const preset = CADENCE_PRESET_OPTIONS.find((option) => option.expression === expression.trim());
  return preset?.id ?? CUSTOM_CRON_PRESET_ID;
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
