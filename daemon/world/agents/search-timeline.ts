import type { AgentTimelineEntry } from "../../../src/protocol/timeline-items.ts";

interface Location {
  seq: number;
  role: "user" | "assistant";
  count: number;
}

const locationsAtOnce = 50;

/** Finds a text in what was said, whatever its case. `start` is the `nextCursor` of the last search. */
export function searchTimeline(
  entries: readonly AgentTimelineEntry[],
  query: string,
  start = 0,
): { locations: Location[]; nextCursor: number | null } {
  const needle = query.toLowerCase();
  const locations: Location[] = [];
  if (!needle) return { locations, nextCursor: null };
  for (let index = start; index < entries.length; index++) {
    const { item, seqEnd: seq } = entries[index]!;
    if (item.type !== "user_message" && item.type !== "assistant_message") continue;
    const count = item.text.toLowerCase().split(needle).length - 1;
    if (count === 0) continue;
    if (locations.length === locationsAtOnce) return { locations, nextCursor: index };
    locations.push({ seq, role: item.type === "user_message" ? "user" : "assistant", count });
  }
  return { locations, nextCursor: null };
}

const previewLength = 120;

export function listPrompts(
  entries: readonly AgentTimelineEntry[],
): { seq: number; timestamp: string; preview: string }[] {
  return entries.flatMap(({ item, seqStart, timestamp }) =>
    item.type === "user_message"
      ? [{ seq: seqStart, timestamp, preview: item.text.trim().replaceAll(/\s+/g, " ").slice(0, previewLength) }]
      : [],
  );
}
