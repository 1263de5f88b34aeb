import { z } from "zod";

const revision = z.string();
const values = z.json();
const error = z.string();

/** What a plugin's host side says of settings that lie there. */
export const SettingsReadResultSchema = z.discriminatedUnion("status", [
  z.object({ status: z.literal("ready"), revision, values }),
  z.object({ status: z.literal("invalid"), revision, error }),
]);
export type SettingsReadResult = z.infer<typeof SettingsReadResultSchema>;

/** What became of a change of them. */
export const SettingsWriteResultSchema = z.discriminatedUnion("status", [
  z.object({ status: z.literal("saved"), revision, values }),
  z.object({ status: z.literal("conflict"), error }),
  z.object({ status: z.literal("invalid"), error }),
]);
export type SettingsWriteResult = z.infer<typeof SettingsWriteResultSchema>;

/** `revision` is the one that the change is based on. */
export const SettingsWriteInputSchema = z.object({ revision, values });
export const SettingsResetInputSchema = z.object({ revision });
