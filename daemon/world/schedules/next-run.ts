import { Cron } from "croner";
import { CRON_FIELDS, parseCronExpression } from "../../../src/protocol/cron-expression.ts";
import type { ScheduleCadence } from "../../../src/protocol/schedule-records.ts";

const shortestInterval = 60_000;

/**
 * When the cadence comes due next; null for never. An interval counts from the last time that it was due, so that runs
 * don't drift; an expression in its own time zone, or in UTC.
 */
export function findNextRun(cadence: ScheduleCadence, now: Date, lastDue = now): Date | null {
  // The clock may have been set back.
  const after = new Date(Math.max(now.getTime(), lastDue.getTime()));
  if (cadence.type === "every") {
    const { everyMs } = cadence;
    const passed = Math.floor((after.getTime() - lastDue.getTime()) / everyMs);
    const next = new Date(lastDue.getTime() + (passed + 1) * everyMs);
    return Number.isNaN(next.getTime()) ? null : next;
  }
  const { expression, timezone = "UTC" } = cadence;
  // Times that the clocks leave out in spring move to the hour after; those that come twice in autumn count once.
  const options = { timezone, mode: "5-part", fixedTimeRule: "no-wildcard" } as const;
  return new Cron(toPlainPattern(expression), options).nextRun(after);
}

/** Throws, with a sentence for people, when nothing could ever run by it. */
export function checkCadence(cadence: ScheduleCadence, now: Date): void {
  if (cadence.type === "every" && cadence.everyMs < shortestInterval) {
    throw new Error("A schedule can run once a minute at most.");
  }
  if (cadence.type === "cron") {
    parseCronExpression(cadence.expression);
    if (!isTimeZone(cadence.timezone)) throw new Error(`This host knows no time zone "${cadence.timezone}".`);
  }
  if (!findNextRun(cadence, now)) throw new Error("This cadence never comes due.");
}

function isTimeZone(timeZone: string | undefined): boolean {
  try {
    return Boolean(new Intl.DateTimeFormat(undefined, { timeZone }));
  } catch {
    return false;
  }
}

/**
 * The same expression as lists of values, since not everybody reads steps alike. A field that allows everything stays a
 * star: with all days of the month written out, "on Mondays" would mean every day.
 */
function toPlainPattern(expression: string): string {
  const parsed = parseCronExpression(expression);
  const fields = CRON_FIELDS.map(({ key, min, max }) => {
    const values = Array.from({ length: max - min + 1 }, (_, index) => min + index);
    const allowed = values.filter(parsed[key].matches);
    return allowed.length === values.length ? "*" : allowed.join(",");
  });
  return fields.join(" ");
}
