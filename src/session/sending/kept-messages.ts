import { readValidatedJson } from "@/base/key-value-store";
import { keyValueStore } from "@/device/key-value-store";
import { SentMessageSchema, type SentMessage } from "./sent-message.ts";

// Messages that are on their way lie on the device, one record each: neither a reload nor a crash loses what was typed.

const KEY_PREFIX = "@ruvak:sent-message:";
const keyOf = ({ clientMessageId }: SentMessage) => KEY_PREFIX + clientMessageId;

/** Never fails: a full device is no reason not to send. */
export async function keepMessage(message: SentMessage): Promise<void> {
  await keyValueStore.setItem(keyOf(message), JSON.stringify(message)).catch(reportFailure);
}

/** Its fate is known. */
export async function forgetMessage(message: SentMessage): Promise<void> {
  await keyValueStore.removeItem(keyOf(message)).catch(reportFailure);
}

export async function isMessageKept(message: SentMessage): Promise<boolean> {
  return (await keyValueStore.getItem(keyOf(message))) !== null;
}

/** In the order in which they were sent. */
export async function readKeptMessages(): Promise<SentMessage[]> {
  const keys = (await keyValueStore.getAllKeys()).filter((key) => key.startsWith(KEY_PREFIX));
  const messages = await Promise.all(keys.map((key) => readValidatedJson(keyValueStore, key, SentMessageSchema)));
  return messages.filter((message) => message !== null).toSorted((one, other) => one.sentAt - other.sentAt);
}

function reportFailure(error: unknown): void {
  console.warn("[Sending] A message on its way could not be written to this device", error);
}
