import type { DiffDocumentRow, DiffLineRow } from "./file-body";

const signs = { add: "+ ", remove: "- ", context: "", header: "" };

function describeRow({ cells }: DiffLineRow): string {
  const lines = cells.flatMap((cell) => (cell ? signs[cell.source.type] + cell.source.content : []));
  // A line that has not changed stands on both sides.
  return [...new Set(lines)].join("\n");
}

/** Painted lines as text, for those who do not see them. */
export function describeRows(rows: readonly DiffDocumentRow[]): string {
  return rows.map((row) => (row.kind === "status" ? row.label : describeRow(row))).join("\n");
}
