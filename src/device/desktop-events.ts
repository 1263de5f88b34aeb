import { isRecord } from "@/base/is-record";
import { getDesktopHost } from "./desktop-bridge";

/** Some shells wrap what they deliver. */
function readPayload(event: unknown): unknown {
  return isRecord(event) && "payload" in event ? event["payload"] : event;
}

/** Follows an event of the desktop shell. The handler gets its payload, which is not yet checked. */
export async function listenToDesktopEvent(name: string, handler: (payload: unknown) => void): Promise<() => void> {
  const events = getDesktopHost()?.events;
  if (!events?.on) throw new Error("Desktop event API is unavailable.");
  const stop = await events.on(name, (event) => handler(readPayload(event)));
  return typeof stop === "function" ? stop : () => {};
}

/** The same, but without an error where the shell does not offer the event. Gives back what ends it. */
export function followDesktopEvent(name: string, handler: (payload: unknown) => void): () => void {
  const listening = listenToDesktopEvent(name, handler).catch(() => () => {});
  return () => void listening.then((stop) => stop());
}
