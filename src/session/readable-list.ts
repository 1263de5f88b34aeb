import { z } from "zod";

/** A list on the device. What this version cannot read of it costs the rest nothing. */
export const readableList = <Schema extends z.ZodType>(schema: Schema) =>
  z.array(z.unknown()).transform((list) =>
    list.flatMap((entry): z.infer<Schema>[] => {
      const { success, data } = schema.safeParse(entry);
      return success ? [data] : [];
    }),
  );
