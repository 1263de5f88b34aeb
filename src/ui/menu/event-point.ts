import { isRecord } from "@/base/is-record";

/** Where in the page a press or mouse event happened, if it says so. */
export function coerceEventPoint(event: unknown): { pageX: number; pageY: number } | undefined {
  if (!isRecord(event)) return undefined;
  const { pageX, pageY, clientX, clientY } = isRecord(event["nativeEvent"]) ? event["nativeEvent"] : event;
  if (typeof pageX === "number" && typeof pageY === "number") return { pageX, pageY };
  if (typeof clientX === "number" && typeof clientY === "number") return { pageX: clientX, pageY: clientY };
  return undefined;
}
