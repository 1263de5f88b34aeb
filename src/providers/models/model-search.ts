import { rankMatches, scoreTextFields, type MatchScore } from "@/base/fuzzy-match";
import type { ProviderModelRow } from "./provider-rows";

/** Null: it does not match. */
export function scoreModelRow(row: ProviderModelRow, searchText: string): MatchScore | null {
  return scoreTextFields(searchText, [row.modelLabel, row.modelId, row.providerLabel, row.description ?? ""]);
}

/** The best match first; all rows as they are while nothing is searched for. */
export function filterAndRankModelRows(
  rows: readonly ProviderModelRow[],
  searchText: string,
): readonly ProviderModelRow[] {
  if (!searchText) return rows;
  return rankMatches(
    rows,
    (row) => scoreModelRow(row, searchText),
    (one, other) => one.modelLabel.localeCompare(other.modelLabel),
  );
}
