/*
 * Turns agents into a flat list of headings and rows, grouped by how many days ago each was last
 * active.
 */
import { countDaysAgo } from "@/base/time-text";
import { historyRowKey, type AgentHistoryRow } from "../history/agent-history";

/**
 * This order is the order on screen.
 */
const dateSections = ["today", "yesterday", "thisWeek", "thisMonth", "older"] as const;
export type DateSectionKey = (typeof dateSections)[number];

export type HistoryEntry =
  | { type: "header"; key: string; section: DateSectionKey }
  | { type: "agent"; key: string; agent: AgentHistoryRow };

/**
 * Day 0 or a date ahead of now is today, 2 to 7 this week, 8 to 30 this month, 31 older.
 */
export function deriveDateSectionKey(date: Date, now = new Date()): DateSectionKey {
  const days = countDaysAgo(date, now);
  if (days <= 0) return "today";
  if (days === 1) return "yesterday";
  if (days <= 7) return "thisWeek";
  return days <= 30 ? "thisMonth" : "older";
}

/** The rows in their order, with a heading above those of each time. */
export function buildHistoryEntries(agents: readonly AgentHistoryRow[], now = new Date()): HistoryEntry[] {
  // Grouping keeps the given order within a section, so the agents must come sorted.
  const bySection = Map.groupBy(agents, (agent) => deriveDateSectionKey(agent.lastActivityAt, now));
  return dateSections.flatMap((section): HistoryEntry[] => {
    const rows = bySection.get(section) ?? [];
    // A section without agents gets no heading.
    if (rows.length === 0) return [];
    return [
      { type: "header", key: `header:${section}`, section },
      ...rows.map((agent) => ({ type: "agent" as const, key: historyRowKey(agent), agent })),
    ];
  });
}
