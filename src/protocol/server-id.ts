import { z } from "zod";

/**
 * What a daemon calls itself. It becomes a key wherever something is kept by host, so a name that every object is born
 * with, such as "constructor", is none.
 */
export const ServerIdSchema = z
  .string()
  .trim()
  .min(1)
  .refine((id) => !(id in Object.prototype), "No daemon is called that");
