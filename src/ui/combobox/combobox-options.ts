import { foldCase, rankMatches, scoreTextFields, type MatchScore } from "@/base/fuzzy-match";

/** One choice of a combobox. Callers may add fields of their own for the rows that they draw. */
export interface ComboboxOption {
  /** Unique in its list. */
  id: string;
  label: string;
  description?: string;
  /** "directory" and "file" have an icon. */
  kind?: string;
}

/** "above-search" turns the list over: in a popover above its anchor the best match then stands next to that. */
export type OptionsPosition = "below-search" | "above-search";

interface CustomValueQuery {
  options: readonly ComboboxOption[];
  searchQuery: string;
  searchable: boolean;
  allowCustomValue: boolean;
}

/** Whether the typed text is offered as a value of its own: not where an option already has that name. */
export function shouldShowCustomComboboxOption({
  options,
  searchQuery,
  searchable,
  allowCustomValue,
}: CustomValueQuery): boolean {
  const query = normalizeComboboxQuery(searchQuery);
  if (!searchable || !allowCustomValue || !query) return false;
  return !options.some(({ id, label }) => foldCase(id) === query || foldCase(label) === query);
}

export function normalizeComboboxQuery(searchQuery: string): string {
  return foldCase(searchQuery.trim());
}

/** Puts what matches in the description alone behind all that matches by name. */
const DESCRIPTION_TIER = 99;

function scoreOption({ id, label, description }: ComboboxOption, query: string): MatchScore | null {
  const score = scoreTextFields(query, [label, id]);
  if (score || !description) return score;
  const descriptionScore = scoreTextFields(query, [description]);
  return descriptionScore && { ...descriptionScore, tier: descriptionScore.tier + DESCRIPTION_TIER };
}

/** The options that match a normalized query, the best first. */
export function filterAndRankComboboxOptions<Option extends ComboboxOption>(
  options: readonly Option[],
  query: string,
): readonly Option[] {
  if (!query) return options;
  return rankMatches(
    options,
    (option) => scoreOption(option, query),
    (one, other) => one.label.localeCompare(other.label),
  );
}

interface VisibleOptionsQuery<Option extends ComboboxOption> extends CustomValueQuery {
  options: readonly Option[];
  customValuePrefix: string;
  customValueDescription?: string;
  customValueKind?: string;
}

/** The rows to show, the best first: the typed text itself where it is offered, then what matches it. */
export function buildVisibleComboboxOptions<Option extends ComboboxOption>(
  query: VisibleOptionsQuery<Option>,
): readonly (Option | ComboboxOption)[] {
  const { options, searchQuery, searchable } = query;
  const ranked = filterAndRankComboboxOptions(options, searchable ? normalizeComboboxQuery(searchQuery) : "");
  if (!shouldShowCustomComboboxOption(query)) return ranked;
  const id = searchQuery.trim();
  const prefix = query.customValuePrefix.trim();
  const custom: ComboboxOption = {
    id,
    label: prefix ? `${prefix} "${id}"` : id,
    description: query.customValueDescription,
    kind: query.customValueKind,
  };
  return [custom, ...ranked];
}

export function orderVisibleComboboxOptions<Option>(
  rows: readonly Option[],
  position: OptionsPosition,
): readonly Option[] {
  return position === "above-search" ? rows.toReversed() : rows;
}
