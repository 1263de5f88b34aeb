/** Leaves out what says nothing: an empty text, list or record, 0, and what is not there. */
export function withoutEmpty<Fields extends object>(fields: Fields): Partial<Fields> {
  const saying = Object.entries(fields).filter(([, value]) => !isEmpty(value));
  return Object.fromEntries(saying) as Partial<Fields>;
}

function isEmpty(value: unknown): boolean {
  if (typeof value === "object" && value !== null) return Object.keys(value).length === 0;
  return value === undefined || value === null || value === "" || value === 0;
}
