import type { DiffDocumentFile, DiffDocumentModel } from "./diff-document";
import type { DiffDocumentRow, DiffFileBody } from "./file-body";
import { firstIndex } from "./first-index";

/** The file at this height, or undefined below the last one. */
export function fileAtDocumentOffset({ files }: DiffDocumentModel, y: number): DiffDocumentFile | undefined {
  return files[firstIndex(0, files.length, (index) => files[index]!.bottom > y)];
}

/** From and to which index files meet this band of the document. */
export function findFilesInBand({ files }: DiffDocumentModel, top: number, bottom: number): [number, number] {
  const start = firstIndex(0, files.length, (index) => files[index]!.bottom > top);
  return [start, firstIndex(start, files.length, (index) => files[index]!.top >= bottom)];
}

/** The rows that meet this band of a file's body. */
export function rowsInBand({ rows }: DiffFileBody, top: number, bottom: number): readonly DiffDocumentRow[] {
  const start = firstIndex(0, rows.length, (index) => rows[index]!.top + rows[index]!.height > top);
  return rows.slice(
    start,
    firstIndex(start, rows.length, (index) => rows[index]!.top >= bottom),
  );
}
