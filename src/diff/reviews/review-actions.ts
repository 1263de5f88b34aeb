import type { DiffSide, ReviewTarget } from "@/protocol/numbered-diff-rows";

/** A comment that no agent has got yet. Its line is that of its file, side and number. */
export interface ReviewDraftComment {
  id: string;
  filePath: string;
  side: DiffSide;
  lineNumber: number;
  body: string;
  createdAt: string;
  updatedAt: string;
}

/** The one comment that is being written. */
export interface ReviewEditor {
  target: ReviewTarget;
  /** Null for a new one. */
  commentId: string | null;
  /** What it opened with. */
  body: string;
}

/** What a diff shows of its review, and how one takes part in it. */
export interface ReviewActions {
  /** By the key of the line's target. */
  commentsByTarget: ReadonlyMap<string, readonly ReviewDraftComment[]>;
  editor: ReviewEditor | null;
  onStartComment: (target: ReviewTarget) => void;
  onEditComment: (target: ReviewTarget, comment: ReviewDraftComment) => void;
  onCancelEditor: () => void;
  onSaveEditor: (text: string) => void;
  onDeleteComment: (id: string) => void;
}
