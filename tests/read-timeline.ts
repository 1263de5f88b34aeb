import type { AgentTimelineItem } from "../src/protocol/timeline-items.ts";

/** Everything that was told, in its order, into however many pieces it was cut. Of calls only how they ended. */
export function readTimeline(told: readonly { item: AgentTimelineItem }[]): string {
  return told
    .filter(({ item }) => item.type !== "tool_call" || item.status !== "running")
    .map(({ item }) => ("text" in item ? item.text : JSON.stringify(item)))
    .join("");
}
