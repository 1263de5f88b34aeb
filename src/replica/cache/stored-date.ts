import { z } from "zod";

/** In JSON a date is a text; a date that holds no time becomes null, and then the row is invalid. */
export const StoredDateSchema = z.iso.datetime().transform((text) => new Date(text));
