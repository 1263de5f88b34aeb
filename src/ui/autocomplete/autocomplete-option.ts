/** A row of an autocomplete list. Lists that offer more along with it extend this record. */
export interface AutocompleteOption {
  /** Unique in its list. */
  id: string;
  label: string;
  description?: string;
  /** What belongs to the label, such as the arguments of a command. */
  detail?: string;
  kind: "command" | "file" | "directory";
}

/** Above its input a list is turned over, so that the best match stands next to what is being typed. */
export type AutocompletePosition = "above-input" | "below-input";

export function orderAutocompleteOptions<Option>(
  options: readonly Option[],
  position: AutocompletePosition = "above-input",
): Option[] {
  return position === "above-input" ? options.toReversed() : [...options];
}

/** The row of the best match; -1 where there is none. */
export function getAutocompleteFallbackIndex(count: number, position: AutocompletePosition = "above-input"): number {
  if (count <= 0) return -1;
  return position === "above-input" ? count - 1 : 0;
}
