import type { CheckoutDiffFile } from "@/protocol/checkout-records";
import type { ReviewTarget } from "@/protocol/numbered-diff-rows";
import { findCommentedLine, type FoundLine } from "@/session/reviews/find-commented-line";
import type { CommentedLine } from "@/session/reviews/review-comment";
import type { DiffLayout } from "../model/diff-look";

/**
 * Where a commented line is on the screen. Side by side, a line that has not changed stands there twice; below each other it
 * is one, which also shows what was said of the other side.
 */
export function findShownLine(
  files: readonly CheckoutDiffFile[],
  commented: CommentedLine,
  layout: DiffLayout,
): ReviewTarget | null {
  return toShownLine(findCommentedLine(files, commented), layout);
}

export function toShownLine(found: FoundLine | null, layout: DiffLayout): ReviewTarget | null {
  return (layout === "unified" ? found?.line.unifiedCell : found?.cell) ?? null;
}
