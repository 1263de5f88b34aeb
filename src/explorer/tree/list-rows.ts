import type { FileExplorerEntry } from "@/protocol/file-messages";
import type { ExplorerTreeRow } from "./explorer-tree";

/** The one name that is being typed in a tree: of something new, or another one for what is there. */
export type ExplorerNameDraft = (
  | { type: "create"; parentPath: string; kind: FileExplorerEntry["kind"] }
  | { type: "rename"; entry: FileExplorerEntry }
) & {
  /** What the field starts with. */
  name: string;
  /** False for a name that comes back, since the person may be typing elsewhere by now. */
  takesFocus: boolean;
  /** The host has been asked. */
  isSent?: boolean;
};

export interface NameDraftRow {
  draft: ExplorerNameDraft;
  depth: number;
}

export type ExplorerListRow = ExplorerTreeRow | NameDraftRow;

/** The rows with the field for the name: in the place of the entry's own row, or as the first within its folder. */
export function buildExplorerListRows(
  rows: readonly ExplorerTreeRow[],
  draft: ExplorerNameDraft | null,
): readonly ExplorerListRow[] {
  if (!draft) return rows;
  const path = draft.type === "rename" ? draft.entry.path : draft.parentPath;
  const index = rows.findIndex(({ entry }) => entry.path === path);
  const row = rows[index];
  const listRows: ExplorerListRow[] = [...rows];
  if (draft.type === "create") listRows.splice(index + 1, 0, { draft, depth: row ? row.depth + 1 : 0 });
  else if (row) listRows[index] = { draft, depth: row.depth };
  return listRows;
}

export function listRowKeyExtractor(row: ExplorerListRow): string {
  if ("entry" in row) return row.entry.path;
  const { draft } = row;
  return draft.type === "rename" ? `rename:${draft.entry.path}` : `draft:${draft.parentPath}:${draft.kind}`;
}
