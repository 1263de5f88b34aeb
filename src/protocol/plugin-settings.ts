import { z } from "zod";
import { isRecord } from "../base/is-record.ts";

const revision = z.string();
const values = z.json();
const error = z.string();

/** What a plugin's host side says of settings that lie there. */
export const SettingsReadResultSchema = z.discriminatedUnion("status", [
  z.object({ status: z.literal("ready"), revision, values }),
  z.object({ status: z.literal("invalid"), revision, error }),
]);
export type SettingsReadResult = z.infer<typeof SettingsReadResultSchema>;

/** As JSON has it: a property that is undefined is none. What JSON can't say stays, and is refused. */
function leaveOutUndefined(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(leaveOutUndefined);
  if (!isRecord(value) || Object.getPrototypeOf(value) !== Object.prototype) return value;
  const entries = Object.entries(value).filter(([, each]) => each !== undefined);
  return Object.fromEntries(entries.map(([key, each]) => [key, leaveOutUndefined(each)]));
}

/** What became of a change of them. */
export const SettingsWriteResultSchema = z.discriminatedUnion("status", [
  z.object({ status: z.literal("saved"), revision, values }),
  z.object({ status: z.literal("conflict"), error }),
  z.object({ status: z.literal("invalid"), error }),
]);
export type SettingsWriteResult = z.infer<typeof SettingsWriteResultSchema>;

/** `revision` is the one that the change is based on. */
export const SettingsWriteInputSchema = z.object({ revision, values: z.preprocess(leaveOutUndefined, values) });
export const SettingsResetInputSchema = z.object({ revision });
