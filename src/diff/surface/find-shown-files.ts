import type { DiffDocumentModel } from "../model/diff-document";
import { findFilesInBand } from "../model/places";

/** One view more on both sides, and a file beyond, which the Tab key finds and so brings in. */
export function findShownFiles(model: DiffDocumentModel, windowTop: number, height: number): readonly [number, number] {
  const [start, end] = findFilesInBand(model, windowTop - height, windowTop + height * 2.5);
  return [Math.max(0, start - 1), Math.min(model.files.length, end + 1)];
}
