/*
 * Works out what a key means from the visible rows, the open folders and the selection. It changes
 * nothing itself: the caller gets an entry to select or to press, or null.
 */
import type { FileExplorerEntry } from "@/protocol/file-messages";
import { parentExplorerPath } from "@/panels/workspace-files/explorer-paths";
import type { ExplorerTreeRow } from "./explorer-tree";

interface Tree {
  rows: readonly ExplorerTreeRow[];
  expandedPaths: ReadonlySet<string>;
  selectedPath: string | null;
}

/** What a key does in a tree: it goes to another row, or presses the one that it is on. Null for all others. */
export function resolveTreeKey(
  key: string,
  { rows, expandedPaths, selectedPath }: Tree,
): { select: FileExplorerEntry } | { press: FileExplorerEntry } | null {
  // It is -1 without a selection, or when the selected entry has no visible row. Down then starts
  // at the first row and Up at the last.
  const index = rows.findIndex(({ entry }) => entry.path === selectedPath);
  const entry = rows[index]?.entry;
  // Clamps to the ends, so Down on the last row selects it again. With no rows the index becomes
  // -1 and the result is null.
  const goTo = (to: number) => {
    const row = rows[Math.min(Math.max(to, 0), rows.length - 1)];
    return row ? { select: row.entry } : null;
  };
  const isOpen = entry?.kind === "directory" && expandedPaths.has(entry.path);
  switch (key) {
    case "ArrowDown":
      return goTo(index + 1);
    case "ArrowUp":
      return goTo(index === -1 ? rows.length - 1 : index - 1);
    case "Home":
      return goTo(0);
    case "End":
      return goTo(rows.length - 1);
    case "ArrowRight":
      if (entry?.kind !== "directory") return null;
      if (!isOpen) return { press: entry };
      // Enters an open folder only if the next row is one level deeper: from depth 1 to depth 2.
      // An empty folder gives null.
      return rows[index + 1]?.depth === rows[index]!.depth + 1 ? goTo(index + 1) : null;
    case "ArrowLeft": {
      if (!entry) return null;
      if (isOpen) return { press: entry };
      const parent = rows.findIndex((row) => row.entry.path === parentExplorerPath(entry.path));
      return parent === -1 ? null : goTo(parent);
    }
    case "Enter":
    case " ":
      return entry ? { press: entry } : null;
    default:
      return null;
  }
}
