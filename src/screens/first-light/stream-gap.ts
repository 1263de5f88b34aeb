import type { StreamItem } from "@/session/timeline/stream-item";

export type StreamGap = "none" | "line" | "block" | "turn";

/** One line of what the agent does, which belongs to the lines around it. */
function isLine(item: StreamItem): boolean {
  if (item.kind === "tool_call") return item.payload.data.detail.type !== "plan";
  return item.kind === "thought" || item.kind === "todo_list";
}

/** How far an item stands from the one above it. What comes later has no say, so nothing moves when it comes. */
export function getStreamGap(item: StreamItem, above: StreamItem | undefined): StreamGap {
  if (!above || item.kind === "plugin") return "none";
  // A prompt ends with a line of its own.
  if (above.kind === "user_message") return "line";
  if (item.kind === "user_message") return "turn";
  return isLine(item) && isLine(above) ? "line" : "block";
}
