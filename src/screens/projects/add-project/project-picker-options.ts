import { isAbsolutePath } from "@/base/absolute-path";
import { scorePathMatch } from "@/base/fuzzy-match";

export interface ProjectPickerOption {
  /** A path as typed, or one that the host or the device knows. */
  kind: "path" | "suggestion";
  path: string;
}

interface Suggested {
  /** Known already, and first. */
  recommendedPaths: readonly string[];
  /** Found by the host for this query. */
  serverPaths: readonly string[];
  query: string;
}

const uniquePaths = (paths: readonly string[]) => [...new Set(paths.map((path) => path.trim()))].filter(Boolean);
const normalizePath = (path: string) => path.trim().replaceAll("\\", "/").toLowerCase();

function recommendedPathMatchesQuery(path: string, query: string): boolean {
  const wanted = normalizePath(query);
  return wanted === "~" || wanted === "~/" || scorePathMatch(wanted, normalizePath(path)) !== null;
}

export function buildWorkingDirectorySuggestions({ recommendedPaths, serverPaths, query }: Suggested): string[] {
  const recommended = uniquePaths(recommendedPaths);
  if (!query.trim()) return recommended;
  return uniquePaths([...recommended.filter((path) => recommendedPathMatchesQuery(path, query)), ...serverPaths]);
}

/** A path that was typed comes first, since Enter takes that. */
export function buildProjectPickerOptions(suggested: Suggested): ProjectPickerOption[] {
  const suggestions = buildWorkingDirectorySuggestions(suggested);
  const typed = suggested.query.trim();
  const isOpenable = typed.startsWith("~") || isAbsolutePath(typed);
  const first: ProjectPickerOption = { kind: suggestions.includes(typed) ? "suggestion" : "path", path: typed };
  const others = suggestions.filter((path) => !isOpenable || path !== typed);
  return [...(isOpenable ? [first] : []), ...others.map((path) => ({ kind: "suggestion" as const, path }))];
}
