import type { z } from "zod";

type Path = readonly PropertyKey[];

/**
 * What is left of a value without that which the schema refuses: each time a single setting or entry, and the one around it
 * only where it can't do without. Throws the schema's error when nothing would be left.
 */
export function parseSoundParts<Schema extends z.ZodType>(schema: Schema, value: unknown): z.infer<Schema> {
  const { success, data, error } = schema.safeParse(value);
  if (success) return data;
  const wrong = error.issues.map(({ path }) => findPresent(value, path));
  if (wrong.some((path) => path.length === 0)) throw error;
  return parseSoundParts(schema, leaveOut(value, wrong));
}

/** The path as far as there is something. */
function findPresent(value: unknown, path: Path): Path {
  const [key, ...rest] = path;
  if (key === undefined || typeof value !== "object" || value === null || !Object.hasOwn(value, key)) return [];
  return [key, ...findPresent((value as Record<PropertyKey, unknown>)[key], rest)];
}

function leaveOut(value: unknown, paths: readonly Path[]): unknown {
  const entries = Object.entries(value as object).flatMap(([key, item]) => {
    const inside = paths.filter(([first]) => String(first) === key).map((path) => path.slice(1));
    if (inside.some((path) => path.length === 0)) return [];
    return [[key, inside.length > 0 ? leaveOut(item, inside) : item] as const];
  });
  return Array.isArray(value) ? entries.map(([, item]) => item) : Object.fromEntries(entries);
}
