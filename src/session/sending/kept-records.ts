import type { z } from "zod";
import { readValidatedJson } from "@/base/key-value-store";
import { lastingStore } from "@/device/lasting-store";

const reportFailure = (error: unknown) =>
  console.warn("[Sending] What is on its way could not be written to this device", error);

/** What is on its way lies on the device, one record each: neither a reload nor a crash loses what was typed. */
export function createKeptRecords<Value extends { sentAt: number }>({
  keyPrefix,
  idOf,
  schema,
}: {
  keyPrefix: string;
  idOf: (value: Value) => string;
  schema: z.ZodType<Value>;
}) {
  const keyOf = (value: Value) => keyPrefix + idOf(value);
  return {
    /** Never fails: a full device is no reason not to send. */
    keep: (value: Value): Promise<void> =>
      lastingStore.setItem(keyOf(value), JSON.stringify(value)).catch(reportFailure),

    /** To be called when its fate is known. */
    forget: (value: Value): Promise<void> => lastingStore.removeItem(keyOf(value)).catch(reportFailure),

    isKept: async (value: Value): Promise<boolean> => (await lastingStore.getItem(keyOf(value))) !== null,

    /** In the order in which they were sent. */
    readAll: async (): Promise<Value[]> => {
      const keys = (await lastingStore.getAllKeys()).filter((key) => key.startsWith(keyPrefix));
      const values = await Promise.all(keys.map((key) => readValidatedJson(lastingStore, key, schema)));
      return values.filter((value) => value !== null).toSorted((one, other) => one.sentAt - other.sentAt);
    },
  };
}
