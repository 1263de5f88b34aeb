/*
 * Turns the target of an open review editor into a y in the document: for the document's head, a
 * file's head, or one of its lines.
 */
import type { DiffDocumentModel } from "../model/diff-document";
import { isHeadTarget } from "../reviews/head-target";
import { isInlineReviewEditorForTarget } from "../reviews/inline-review-thread-state";
import type { ReviewEditor } from "../reviews/review-actions";

/** Where the room ends that the document has for the comment that is being written. */
export function findEditorBottom(
  { files, headHeight }: DiffDocumentModel,
  editor: ReviewEditor | null | undefined,
): number | null {
  const file = editor && files.find(({ path }) => path === editor.target.filePath);
  if (editor && isHeadTarget(editor.target)) {
    if (editor.target.filePath === "") return headHeight;
    return file?.body ? file.bodyTop + file.body.headHeight : null;
  }
  // Either side of a split row may hold the target, so one matching cell is enough.
  const row = file?.body?.rows.find(
    (each) =>
      each.kind === "line" &&
      each.cells.some((cell) => isInlineReviewEditorForTarget(editor, cell?.source.reviewTarget)),
  );
  // Row tops count from the body's top: bodyTop 500 and a row at 120, 20 high, give 640.
  return file && row ? file.bodyTop + row.top + row.height : null;
}
