import { compareMatchScores, scoreTextFields, type MatchScore } from "@/base/fuzzy-match";

/** How many workspaces or agents are listed before anything has been typed. */
const LISTED_WITHOUT_QUERY = 5;

export interface SearchFields {
  /** What the row shows. */
  visible: readonly string[];
  /** Further words by which it is found. */
  hidden: readonly string[];
}

/** How well a row fits what was typed. Lower is better, first of all in `fieldRank`. */
export interface CommandCenterScore {
  /** 1: only what the row does not show made it fit. */
  fieldRank: 0 | 1;
  match: MatchScore;
}

export function scoreSearchFields(query: string, { visible, hidden }: SearchFields): CommandCenterScore | null {
  const seen = scoreTextFields(query, visible);
  if (seen) return { fieldRank: 0, match: seen };
  const match = hidden.length > 0 ? scoreTextFields(query, [...visible, ...hidden]) : null;
  return match && { fieldRank: 1, match };
}

export function compareCommandCenterScores(one: CommandCenterScore, other: CommandCenterScore): number {
  return one.fieldRank - other.fieldRank || compareMatchScores(one.match, other.match);
}

/** The rows to list, the best first. Equals are put in order by `compareRows`. */
export function filterAndRankBuiltInResults<Row>(
  rows: readonly Row[],
  query: string,
  getFields: (row: Row) => SearchFields,
  compareRows: (one: Row, other: Row) => number,
): readonly Row[] {
  if (query.trim() === "") return rows.slice(0, LISTED_WITHOUT_QUERY);
  const found: { row: Row; score: CommandCenterScore }[] = [];
  for (const row of rows) {
    const score = scoreSearchFields(query, getFields(row));
    if (score) found.push({ row, score });
  }
  return found
    .toSorted((one, other) => compareCommandCenterScores(one.score, other.score) || compareRows(one.row, other.row))
    .map(({ row }) => row);
}

interface WorkspaceRow {
  title: string;
  subtitle: string;
  changeRequestNumber?: number | null;
}

/** "PR #12", "mr!12", "#12" or "12". */
export function parseChangeRequestQuery(query: string): number | null {
  const digits = /^(?:[pm]r)?\s*[#!]?(\d+)$/i.exec(query.trim())?.[1];
  const number = Number(digits);
  return digits !== undefined && Number.isSafeInteger(number) ? number : null;
}

const workspaceFields = ({ title, subtitle }: WorkspaceRow): SearchFields => ({
  visible: [title, subtitle],
  hidden: [],
});

/** The same for workspaces, which are also found by the number of their change request, and then come first. */
export function filterAndRankWorkspaces<Row extends WorkspaceRow>(
  rows: readonly Row[],
  query: string,
  compareRows: (one: Row, other: Row) => number,
): readonly Row[] {
  const ranked = filterAndRankBuiltInResults(rows, query, workspaceFields, compareRows);
  const number = parseChangeRequestQuery(query);
  if (number === null) return ranked;
  const isMeant = (row: Row) => row.changeRequestNumber === number;
  const meant = ranked.filter(isMeant);
  const others = rows.filter((row) => isMeant(row) && !meant.includes(row)).toSorted(compareRows);
  return [...meant, ...others, ...ranked.filter((row) => !isMeant(row))];
}
