import type { AgentTimelineItem } from "../src/protocol/timeline-items.ts";

/** Everything that was told, in its order, into however many pieces it was cut. */
export function readTimeline(told: readonly { item: AgentTimelineItem }[]): string {
  return told.map(({ item }) => ("text" in item ? item.text : JSON.stringify(item))).join("");
}
