import type { PanelState } from "@/panels/panel-state/panel-state";
import type { FileExplorerDirectory, FileExplorerEntry } from "@/protocol/file-messages";

type SortOption = PanelState["explorerSortOption"];

export interface ExplorerTreeRow {
  entry: FileExplorerEntry;
  /** 0 for the entries of the root. */
  depth: number;
}

const isHiddenName = (name: string) => name.startsWith(".");

/** Whether the entry, or a folder on the way to it, is hidden. */
export function isHiddenExplorerPath(path: string): boolean {
  return path.split("/").some((name) => isHiddenName(name) && name !== "." && name !== "..");
}

export function filterVisibleExplorerEntries(
  entries: readonly FileExplorerEntry[],
  showHiddenFiles: boolean,
): readonly FileExplorerEntry[] {
  return showHiddenFiles ? entries : entries.filter(({ name }) => !isHiddenName(name));
}

const { compare: compareNames } = new Intl.Collator();

/** Smaller ones go first. Where all are equal, the host's order stays. */
const ranks: Record<Exclude<SortOption, "name">, (entry: FileExplorerEntry) => number> = {
  modified: ({ modifiedAt }) => -Date.parse(modifiedAt) || 0,
  size: ({ size }) => -size,
};

const compareKinds = (one: FileExplorerEntry, other: FileExplorerEntry) =>
  Number(other.kind === "directory") - Number(one.kind === "directory");

/** Folders first, whatever the order. */
export function sortExplorerEntries(
  entries: readonly FileExplorerEntry[],
  sortOption: SortOption,
): FileExplorerEntry[] {
  if (sortOption === "name")
    return entries.toSorted((one, other) => compareKinds(one, other) || compareNames(one.name, other.name));
  const rankOf = ranks[sortOption];
  return entries
    .map((entry) => ({ entry, rank: rankOf(entry) }))
    .toSorted((one, other) => compareKinds(one.entry, other.entry) || one.rank - other.rank)
    .map(({ entry }) => entry);
}

interface SortedRows {
  form: string;
  rows: readonly ExplorerTreeRow[];
}

/** The last rows of each listing, so that opening one folder does not sort all the others anew. */
const lastRows = new WeakMap<FileExplorerDirectory, SortedRows>();

/** The same rows for as long as nothing has changed. */
export function rowsForDirectory(
  directory: FileExplorerDirectory,
  depth: number,
  sortOption: SortOption,
  showHiddenFiles: boolean,
): readonly ExplorerTreeRow[] {
  const form = `${depth} ${sortOption} ${showHiddenFiles}`;
  const last = lastRows.get(directory);
  if (last?.form === form) return last.rows;
  const entries = sortExplorerEntries(filterVisibleExplorerEntries(directory.entries, showHiddenFiles), sortOption);
  const rows = entries.map((entry) => ({ entry, depth }));
  lastRows.set(directory, { form, rows });
  return rows;
}

interface ExplorerTree {
  /** By path; that of the root is ".". */
  directories: ReadonlyMap<string, FileExplorerDirectory>;
  expandedPaths: ReadonlySet<string>;
  sortOption: SortOption;
  showHiddenFiles: boolean;
}

/** The rows on screen, from top to bottom. An open folder whose listing has not come yet shows nothing below it. */
export function flattenExplorerTree({
  directories,
  expandedPaths,
  sortOption,
  showHiddenFiles,
}: ExplorerTree): ExplorerTreeRow[] {
  const shown: ExplorerTreeRow[] = [];
  /** What is still to come of each open folder, the innermost last. */
  const open: Iterator<ExplorerTreeRow>[] = [];
  function enter(path: string, depth: number): void {
    const directory = directories.get(path);
    if (directory) open.push(rowsForDirectory(directory, depth, sortOption, showHiddenFiles).values());
  }
  enter(".", 0);
  for (let folder = open.at(-1); folder; folder = open.at(-1)) {
    const next = folder.next();
    if (next.done) {
      open.pop();
      continue;
    }
    const { entry, depth } = next.value;
    shown.push(next.value);
    if (entry.kind === "directory" && expandedPaths.has(entry.path)) enter(entry.path, depth + 1);
  }
  return shown;
}
