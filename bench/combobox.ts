/*
 * Times the ranking of a picker's options for a query, for 10,000 over 5000. Even growth gives
 * about 2 and quadratic growth about 4, so the bound of 3 lies between.
 */
import { filterAndRankComboboxOptions } from "@/ui/combobox/combobox-options";
import type { Row } from "./row.ts";
import { timeOf } from "./time-of.ts";

function timeToRank(count: number): number {
  const options = Array.from({ length: count }, (_, index) => ({
    id: `refs/heads/feature-${index}`,
    label: `feature-${index}`,
    description: `${index} days ago`,
  }));
  return timeOf(() => filterAndRankComboboxOptions(options, "feat 1"), 1);
}

export const rows: Row[] = [
  { name: "ranking 10000 options of a picker over 5000", figure: timeToRank(10_000) / timeToRank(5000), bound: 3 },
];
