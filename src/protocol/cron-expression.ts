/** In the order in which an expression has them. There are no names of months or days; Sunday is 0 and never 7. */
export const CRON_FIELDS = [
  { key: "minute", name: "minute", min: 0, max: 59 },
  { key: "hour", name: "hour", min: 0, max: 23 },
  { key: "dayOfMonth", name: "day-of-month", min: 1, max: 31 },
  { key: "month", name: "month", min: 1, max: 12 },
  { key: "dayOfWeek", name: "day-of-week", min: 0, max: 6 },
] as const;
/**
 * Derived from the table, so the keys of a parsed expression and of a problem follow its entries.
 */
type CronField = (typeof CRON_FIELDS)[number];

/**
 * Tells whether a value is among those that the field's text lists. A value outside the field's
 * range simply doesn't match.
 */
export interface CronFieldMatcher {
  matches: (value: number) => boolean;
}
export type ParsedCronExpression = Record<CronField["key"], CronFieldMatcher>;

/** What is wrong with an expression, for the app to put into words. */
export type CronProblem =
  | { kind: "empty" | "fields" }
  | { kind: "field" | "step" | "value" | "range"; field: CronField["key"] };

/**
 * Carries the problem as data for the app, beside a message in English for everybody else.
 */
export class CronExpressionError extends Error {
  readonly problem: CronProblem;

  constructor(problem: CronProblem, message: string) {
    super(message);
    this.problem = problem;
  }
}

/**
 * The message is put together from the field's name and the kind, as in "Invalid cron day-of-month
 * range".
 */
function createFieldError({ key, name }: CronField, kind: "field" | "step" | "value" | "range"): CronExpressionError {
  return new CronExpressionError({ kind, field: key }, `Invalid cron ${name} ${kind}`);
}

/**
 * Number() alone would also take "", "1.5" and "-1"; this lets through nothing but plain digits.
 */
const digits = /^\d+$/;

/** Throws with a sentence that names the leftmost field that is wrong. */
export function parseCronExpression(expression: string): ParsedCronExpression {
  // An empty expression splits into one empty part, so it fails the count below like any other
  // wrong number of fields.
  const parts = expression.trim().split(/\s+/);
  if (parts.length !== CRON_FIELDS.length) {
    throw new CronExpressionError({ kind: "fields" }, "Cron expressions must have 5 fields");
  }
  // The fields are parsed from left to right and the first error ends the loop, which is why the
  // leftmost wrong field is the one reported.
  const entries = CRON_FIELDS.map((field, index) => [field.key, parseField(parts[index]!, field)]);
  return Object.fromEntries(entries) as ParsedCronExpression;
}

function parseField(text: string, field: CronField): CronFieldMatcher {
  // A set, so items that overlap, as in "1-5,3", do no harm.
  const allowed = new Set<number>();
  for (const item of text.split(",")) {
    // Comes from a comma too many, as in "1,,2" or "1,", or from a lone comma.
    if (item === "") throw createFieldError(field, "field");
    const { first, last, step } = parseItem(item, field);
    // "10-40/15" gives 10, 25 and 40. The loop ends only because parseItem refuses a step of 0.
    for (let value = first; value <= last; value += step) allowed.add(value);
  }
  return { matches: (value) => allowed.has(value) };
}

function parseItem(item: string, field: CronField): { first: number; last: number; step: number } {
  const { min, max } = field;
  const [base = "", stepText = "1", ...rest] = item.split("/");
  if (rest.length > 0 || !/^[1-9]\d*$/.test(stepText)) throw createFieldError(field, "step");
  const step = Number(stepText);
  if (base === "*") return { first: min, last: max, step };
  // Without a "-", `end` is undefined; with a "-" and nothing after it, it is "", which the digits
  // test refuses.
  const [start = "", end, ...more] = base.split("-");
  if (more.length > 0 || !digits.test(start) || (end !== undefined && !digits.test(end))) {
    throw createFieldError(field, "value");
  }
  // A single number is a range of itself, so a step changes nothing about it: "5/10" allows 5
  // alone.
  const first = Number(start);
  const last = Number(end ?? start);
  // Ranges don't wrap around: "22-2" in the hours is refused and has to be written "22-23,0-2".
  if (first < min || last > max || first > last) {
    throw createFieldError(field, end === undefined ? "value" : "range");
  }
  return { first, last, step };
}

function findCronError(expression: string): CronExpressionError | null {
  try {
    parseCronExpression(expression);
    return null;
  } catch (error) {
    // Any other error is a bug in the parser, not in the expression, and must not pass for a bad
    // expression.
    if (error instanceof CronExpressionError) return error;
    throw error;
  }
}

/** What is wrong with the expression, or null. */
export const validateCronExpression = (expression: string): string | null => findCronError(expression)?.message ?? null;

/** The same for people, who may not have typed anything yet. */
export function findCronProblem(expression: string): CronProblem | null {
  return expression.trim() === "" ? { kind: "empty" } : (findCronError(expression)?.problem ?? null);
}
