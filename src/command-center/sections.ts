import type { CommandCenterContribution } from "@/ui/commands/command-center-registry";
import { compareCommandCenterScores, scoreSearchFields, type CommandCenterScore, type SearchFields } from "./ranking";
import type { CommandCenterResult, ContributionResult } from "./results";

export const CONTRIBUTION_SECTION_BAND = 0;
/** Below all that parts of the app contribute. */
export const PINNED_SECTION_BAND = 1;

export interface CommandCenterSection {
  id: string;
  band: number;
  rank: number;
  title?: string | undefined;
  results: readonly CommandCenterResult[];
  /** The best score among its results. */
  score?: CommandCenterScore | undefined;
}

/** Rows have fixed heights, so that the list can go to any of them without having drawn it. */
export type CommandCenterRow =
  | { kind: "section"; key: string; title: string | undefined; divider: boolean; height: number }
  | { kind: "result"; key: string; result: CommandCenterResult; height: number };

function contributionSearchFields({ presentation, keywords }: CommandCenterContribution): SearchFields {
  const visible =
    presentation.kind === "choice" ? presentation.path : [presentation.title, presentation.subtitle ?? ""];
  return { visible, hidden: keywords };
}

/** Sorting keeps equals in the order in which the registry has them. */
const compareResults = (one: ContributionResult, other: ContributionResult) =>
  one.score && other.score ? compareCommandCenterScores(one.score, other.score) : 0;

/** What parts of the app contribute, a section for each group. */
export function buildContributionSections(
  contributions: readonly CommandCenterContribution[],
  query: string,
): CommandCenterSection[] {
  const hasQuery = query.trim() !== "";
  const sections = new Map<string, CommandCenterSection & { results: ContributionResult[] }>();
  for (const contribution of contributions) {
    const { id, group, groupRank, presentation, visibility, run } = contribution;
    if (!hasQuery && visibility === "query") continue;
    const score = hasQuery ? scoreSearchFields(query, contributionSearchFields(contribution)) : undefined;
    if (score === null) continue;
    let section = sections.get(group);
    if (!section) {
      const title = presentation.kind === "action" ? presentation.sectionTitle : undefined;
      section = { id: group, band: CONTRIBUTION_SECTION_BAND, rank: groupRank, title, results: [] };
      sections.set(group, section);
    }
    section.results.push({ kind: "contribution", id, contribution, run, ...(score && { score }) });
  }
  if (!hasQuery) return [...sections.values()];
  return [...sections.values()]
    .map((section) => {
      const results = section.results.toSorted(compareResults);
      return { ...section, results, score: results[0]?.score };
    })
    .toSorted(compareResultSections);
}

function compareResultSections(one: CommandCenterSection, other: CommandCenterSection): number {
  return (
    one.band - other.band ||
    (one.score && other.score ? compareCommandCenterScores(one.score, other.score) : 0) ||
    one.rank - other.rank ||
    one.id.localeCompare(other.id)
  );
}

/** Fingers need more room than a pointer. */
const LOWEST_ROW_TO_TOUCH = 44;

function resultHeight(result: CommandCenterResult): number {
  if (result.kind === "file") return 36;
  if (result.kind !== "contribution") return 56;
  const { presentation } = result.contribution;
  return presentation.kind === "action" && presentation.subtitle ? 56 : 36;
}

function headHeight(title: string | undefined, divider: boolean): number {
  if (!title) return divider ? 17 : 0;
  return divider ? 49 : 32;
}

export interface CommandCenterRows {
  rows: readonly CommandCenterRow[];
  /** In the order in which the arrow keys go through them. */
  selectableResults: readonly CommandCenterResult[];
  rowIndexByResultId: ReadonlyMap<string, number>;
  /** Where each row begins. */
  offsets: readonly number[];
}

export function projectCommandCenterRows(
  sections: readonly CommandCenterSection[],
  { isCompact = false } = {},
): CommandCenterRows {
  const rows: CommandCenterRow[] = [];
  const offsets: number[] = [];
  const selectableResults: CommandCenterResult[] = [];
  const rowIndexByResultId = new Map<string, number>();
  let offset = 0;
  const add = (row: CommandCenterRow) => {
    rows.push(row);
    offsets.push(offset);
    offset += row.height;
  };
  for (const { id, title, results } of sections
    .filter((section) => section.results.length > 0)
    .toSorted(compareResultSections)) {
    const divider = rows.length > 0;
    const height = headHeight(title, divider);
    if (height > 0) add({ kind: "section", key: `section:${id}`, title, divider, height });
    for (const result of results) {
      rowIndexByResultId.set(result.id, rows.length);
      selectableResults.push(result);
      add({
        kind: "result",
        key: result.id,
        result,
        height: Math.max(resultHeight(result), isCompact ? LOWEST_ROW_TO_TOUCH : 0),
      });
    }
  }
  return { rows, selectableResults, rowIndexByResultId, offsets };
}

type Selectable = readonly Pick<CommandCenterResult, "id">[];

/** The active result stays for as long as it is listed; else it is the first. */
export function preserveActiveResultId(activeId: string | null, results: Selectable): string | null {
  return results.some(({ id }) => id === activeId) ? activeId : (results[0]?.id ?? null);
}

/** Behind the last result comes the first again, and the other way round. */
export function moveActiveResultId(
  activeId: string | null,
  results: Selectable,
  direction: "next" | "previous",
): string | null {
  const index = results.findIndex(({ id }) => id === activeId);
  if (direction === "next") return (results[index + 1] ?? results[0])?.id ?? null;
  return results.at(Math.max(index, 0) - 1)?.id ?? null;
}
