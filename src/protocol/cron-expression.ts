import { toErrorMessage } from "../base/error-message.ts";

/** In the order in which an expression has them. There are no names of months or days; Sunday is 0 and never 7. */
export const CRON_FIELDS = [
  { key: "minute", name: "minute", min: 0, max: 59 },
  { key: "hour", name: "hour", min: 0, max: 23 },
  { key: "dayOfMonth", name: "day-of-month", min: 1, max: 31 },
  { key: "month", name: "month", min: 1, max: 12 },
  { key: "dayOfWeek", name: "day-of-week", min: 0, max: 6 },
] as const;
type CronField = (typeof CRON_FIELDS)[number];

export interface CronFieldMatcher {
  matches: (value: number) => boolean;
}
export type ParsedCronExpression = Record<CronField["key"], CronFieldMatcher>;

const digits = /^\d+$/;

/** Throws with a sentence that names the leftmost field that is wrong. */
export function parseCronExpression(expression: string): ParsedCronExpression {
  const parts = expression.trim().split(/\s+/);
  if (parts.length !== CRON_FIELDS.length) throw new Error("Cron expressions must have 5 fields");
  const entries = CRON_FIELDS.map((field, index) => [field.key, parseField(parts[index]!, field)]);
  return Object.fromEntries(entries) as ParsedCronExpression;
}

function parseField(text: string, field: CronField): CronFieldMatcher {
  const allowed = new Set<number>();
  for (const item of text.split(",")) {
    if (item === "") throw new Error(`Invalid cron ${field.name} field`);
    const { first, last, step } = parseItem(item, field);
    for (let value = first; value <= last; value += step) allowed.add(value);
  }
  return { matches: (value) => allowed.has(value) };
}

function parseItem(item: string, { name, min, max }: CronField): { first: number; last: number; step: number } {
  const [base = "", stepText = "1", ...rest] = item.split("/");
  if (rest.length > 0 || !/^[1-9]\d*$/.test(stepText)) throw new Error(`Invalid cron ${name} step`);
  const step = Number(stepText);
  if (base === "*") return { first: min, last: max, step };
  const [start = "", end, ...more] = base.split("-");
  if (more.length > 0 || !digits.test(start) || (end !== undefined && !digits.test(end))) {
    throw new Error(`Invalid cron ${name} value`);
  }
  const first = Number(start);
  const last = Number(end ?? start);
  if (first < min || last > max || first > last) {
    throw new Error(`Invalid cron ${name} ${end === undefined ? "value" : "range"}`);
  }
  return { first, last, step };
}

/** What is wrong with the expression, or null. */
export function validateCronExpression(expression: string): string | null {
  try {
    parseCronExpression(expression);
    return null;
  } catch (error) {
    return toErrorMessage(error);
  }
}

/** The same for people, who may not have typed anything yet. */
export function validateCron(expression: string): string | null {
  if (expression.trim() === "") return "Enter a cron expression";
  return validateCronExpression(expression)?.replace(/^Invalid cron /, "Invalid ") ?? null;
}
