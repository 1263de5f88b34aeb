/*
 * Turns cadences and cron problems into translated text for the schedule screens. The parsing
 * lives in the protocol modules; here their results, a problem kind, a phrase or a unit, pick the
 * translation key. A cron cadence falls back to its raw expression when it has no phrase.
 */
import type { TFunction } from "i18next";
import type { TextKey } from "@/i18n/i18n";
import { findCronProblem } from "@/protocol/cron-expression";
import { everyMsToParts, readCronPhrase, type CronCadence, type CronPresetId } from "@/protocol/schedule-cadence";
import type { ScheduleCadence } from "@/protocol/schedule-records";

/**
 * The satisfies clause makes a preset without a text a type error, while "as const" keeps each
 * value a literal key.
 */
export const cronPresetTexts = {
  "every-minute": "schedules.cadence.cron.everyMinute",
  "every-hour": "schedules.cadence.cron.everyHour",
  "daily-9": "schedules.cadence.presets.daily",
  "weekdays-9": "schedules.cadence.presets.weekdays",
  "mondays-9": "schedules.cadence.presets.mondays",
  custom: "schedules.cadence.presets.custom",
} as const satisfies Record<CronPresetId, TextKey>;

/** What is wrong with an expression; null for one that can be used. */
export function validateCron(expression: string, t: TFunction): string | null {
  const problem = findCronProblem(expression);
  if (!problem) return null;
  // A problem of the whole expression, such as a wrong number of fields, carries no field, so its
  // name is left empty.
  const name = "field" in problem ? t(`schedules.cadence.problems.names.${problem.field}`) : "";
  return t(`schedules.cadence.problems.${problem.kind}`, { name });
}

/** What the expression means in words; null for one that takes more words than fit in a row. */
export function describeCron(cadence: Omit<CronCadence, "type">, t: TFunction): string | null {
  const meaning = readCronPhrase(cadence);
  // A null meaning passes straight through, which lets formatCadence fall back with "??".
  return meaning && t(`schedules.cadence.cron.${meaning.phrase}`, { time: meaning.time });
}

export function formatCadence(cadence: ScheduleCadence, t: TFunction): string {
  if (cadence.type === "cron") return describeCron(cadence, t) ?? cadence.expression;
  const { value, unit } = everyMsToParts(cadence.everyMs);
  // The count also selects singular or plural: 3,600,000 ms gives "Every 1 hour", 172,800,000 ms
  // "Every 2 days".
  return t(`schedules.cadence.every.${unit}`, { count: value });
}
