/*
 * Times the merging of four pages of sessions, and gives the time for 8000 over that for 2000.
 * Even growth makes that about 4 and quadratic growth about 16, so the bound is 5.
 */
import { mergeAgentHistory, type AgentHistoryRow } from "@/screens/sessions/history/agent-history";
import type { Row } from "./row.ts";
import { timeOf } from "./time-of.ts";

/** The sessions of four hosts that were used in turn, as their pages bring them. */
function timeToMerge(count: number): number {
  const agents = Array.from({ length: count }, (_, n) => {
    const row = { id: `a${n}`, serverId: `h${n % 4}`, serverLabel: "Host", lastActivityAt: new Date(-n * 1000) };
    return row as AgentHistoryRow;
  });
  // Of 2000 sessions, page 1 holds 500 to 999, all older than those of page 0.
  const batches = [0, 1, 2, 3].map((page) => ({ agents: agents.slice((page * count) / 4, ((page + 1) * count) / 4) }));
  const labels = new Map([["h0", "Renamed"]]);
  return timeOf(() => mergeAgentHistory(batches, labels), 1);
}

export const rows: Row[] = [
  { name: "merging 8000 sessions over 2000", figure: timeToMerge(8000) / timeToMerge(2000), bound: 5 },
];
