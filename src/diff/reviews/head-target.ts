import { buildReviewableDiffTargetKey, type ReviewTarget } from "@/protocol/numbered-diff-rows";

/** Lines count from 1. */
const HEAD_LINE_NUMBER = 0;

/**
 * In place of a line, for comments whose lines are no longer in the diff: above all lines of a file, or without a path above
 * the first file.
 */
export function toHeadTarget(filePath = ""): ReviewTarget {
  const place = { filePath, side: "new" as const, lineNumber: HEAD_LINE_NUMBER };
  return {
    key: buildReviewableDiffTargetKey(place),
    ...place,
    hunkHeader: "",
    hunkIndex: 0,
    lineIndex: 0,
    oldLineNumber: null,
    newLineNumber: null,
    lineType: "header",
    content: "",
  };
}

export const isHeadTarget = ({ lineNumber }: Pick<ReviewTarget, "lineNumber">): boolean =>
  lineNumber === HEAD_LINE_NUMBER;
