/** `{ ...record, ...fields }`, or the very same record when it has all of these values already. */
export function overlay<T extends object>(record: T, fields: Partial<T>): T {
  const isChanged = Object.entries(fields).some(([key, value]) => record[key as keyof T] !== value);
  return isChanged ? { ...record, ...fields } : record;
}
