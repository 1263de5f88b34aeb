/*
 * Times one search over 4000 made-up models and over 1000, where work in step with their number
 * gives about 4.
 */
import { filterAndRankModelRows } from "@/providers/models/model-search";
import type { Row } from "./row.ts";
import { timeOf } from "./time-of.ts";

function timeToSearch(count: number): number {
  const rows = Array.from({ length: count }, (_, index) => ({
    favoriteKey: `market:model-${index}`,
    provider: "market",
    providerLabel: "Model market",
    modelId: `model-${index}`,
    modelLabel: `Model ${index}`,
    description: `Number ${index} of many`,
  }));
  // The rows are built before the timed function runs, so only the search counts.
  return timeOf(() => filterAndRankModelRows(rows, "mod 1"), 1);
}

export const rows: Row[] = [
  { name: "searching 4000 models over 1000", figure: timeToSearch(4000) / timeToSearch(1000), bound: 5 },
];
