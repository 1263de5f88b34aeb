import { z } from "zod";

/**
 * A list of records, of which a newer or faulty daemon may send some that can't be read. Those are left out: a list that
 * were refused whole for one of them would be asked for again and again.
 */
export function recordList<Record extends z.ZodType>(record: Record) {
  const unreadable = undefined as z.output<Record>;
  const readable = record.catch(({ issues }) => {
    const problems = issues.map(({ path, message }) => `${path?.join(".") ?? ""}: ${message}`).join("; ");
    console.warn(`[Protocol] A record of a list can't be read, and is left out: ${problems}`);
    return unreadable;
  });
  return z
    .array(readable)
    .transform((records) => (records.includes(unreadable) ? records.filter((each) => each !== unreadable) : records));
}
