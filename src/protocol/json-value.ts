import { z } from "zod";

/** Whatever JSON can say, null too, kept as it is. Refuses undefined, which JSON would leave out. */
export const JsonValueSchema = z.custom<unknown>((value) => value !== undefined);

/** An object with any JSON inside, kept as it is. */
export const JsonObjectSchema = z.record(z.string(), z.unknown());
