import { z } from "zod";

/** A list on the device. What this version cannot read of it costs the rest nothing. */
export const readableList = <Schema extends z.ZodType>(schema: Schema) =>
  z.array(z.unknown()).transform((list) =>
    list.flatMap((entry): z.infer<Schema>[] => {
      const { success, data } = schema.safeParse(entry);
      return success ? [data] : [];
    }),
  );

/** The same for a record whose entries go by ids. */
export const readableEntries = <Schema extends z.ZodType>(schema: Schema) =>
  z.record(z.string(), z.unknown()).transform((record) => {
    const entries = Object.entries(record).flatMap(([id, entry]) => {
      const { success, data } = schema.safeParse(entry);
      return success ? [[id, data] as const] : [];
    });
    return Object.fromEntries(entries) as Record<string, z.infer<Schema>>;
  });
