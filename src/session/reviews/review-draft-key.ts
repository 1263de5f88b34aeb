import { encodePlace, type WorkspaceAttachmentPlace } from "../workspace-attachments/scope-key.ts";

interface ComparedPlace extends WorkspaceAttachmentPlace {
  mode: "uncommitted" | "base";
  baseRef?: string | null | undefined;
  ignoreWhitespace: boolean;
}

/** Each comparison of a workspace has comments of its own. */
export function buildReviewDraftKey({ mode, baseRef, ignoreWhitespace, ...place }: ComparedPlace): string {
  const base = encodeURIComponent(baseRef?.trim() ?? "");
  return `review:${encodePlace(place)}:mode=${mode}:base=${base}:ignoreWhitespace=${ignoreWhitespace}`;
}

function parseReviewDraftKey(key: string) {
  const [, place, mode, ignoreWhitespace] = /^review:(.*):mode=(.*):base=.*:(.*)$/.exec(key) ?? [];
  return { place, mode, ignoreWhitespace };
}

/** Names the workspace alone. */
export const getReviewPlace = (key: string): string => parseReviewDraftKey(key).place ?? key;

/**
 * Whether a comparison can have taken the place of another without anybody's doing: by a commit, or by a change of the
 * branch that the work goes into. What the person has `chosen` stays.
 */
export function canFollowComparison(from: string, to: string, isChosen: boolean): boolean {
  const [before, after] = [parseReviewDraftKey(from), parseReviewDraftKey(to)];
  const isSamePlace = before.place === after.place && before.ignoreWhitespace === after.ignoreWhitespace;
  return from !== to && isSamePlace && (!isChosen || before.mode === after.mode);
}

/** Whether nobody is shown a comparison any more, unless they choose it, now that another one has taken its place. */
export function isComparisonOver(from: string, to: string): boolean {
  const [before, after] = [parseReviewDraftKey(from), parseReviewDraftKey(to)];
  return before.mode === "uncommitted" || before.mode === after.mode;
}
