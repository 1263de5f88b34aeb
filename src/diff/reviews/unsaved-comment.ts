import type { ReviewTarget } from "@/protocol/numbered-diff-rows";
import { toCommentedLine } from "@/session/reviews/find-commented-line";
import type { CommentedLine } from "@/session/reviews/review-comment";

let opened = 0;

/** What is being written on a line. Its editor may be taken out of the page and put back meanwhile. */
export class UnsavedComment {
  readonly key = `unsaved-${(opened += 1)}`;
  readonly line: CommentedLine;
  /** Null for a new one. */
  readonly commentId: string | null;
  readonly #saved: string;
  #text: string;
  /** Where the editor had its cursor when it was last there; null when it had not the focus. */
  #cursor: number | null;

  constructor(line: CommentedLine, commentId: string | null, saved: string) {
    this.line = line;
    this.commentId = commentId;
    this.#saved = saved;
    this.#text = saved;
    this.#cursor = saved.length;
  }

  get text(): string {
    return this.#text;
  }

  get isChanged(): boolean {
    return this.#text !== this.#saved;
  }

  get cursor(): number | null {
    return this.#cursor;
  }

  setText(text: string): void {
    this.#text = text;
  }

  setCursor(cursor: number | null): void {
    this.#cursor = cursor;
  }
}

const byPlace = new Map<string, readonly UnsavedComment[]>();

/**
 * What was begun on this line, or of this comment, and neither saved nor given up; otherwise something new. A stray tap or
 * an agent's commit can close an editor in the middle of a sentence, and the app remembers that for as long as it runs.
 */
export function openUnsavedComment(
  place: string,
  { target, commentId, body }: { target: ReviewTarget; commentId: string | null; body: string },
  findLine: (line: CommentedLine) => ReviewTarget | null,
): UnsavedComment {
  const all = byPlace.get(place) ?? [];
  const isHere = ({ line }: UnsavedComment) => findLine(line)?.key === target.key;
  const found = all.find(
    (begun) => begun.isChanged && begun.commentId === commentId && (commentId !== null || isHere(begun)),
  );
  if (found) {
    found.setCursor(found.text.length);
    return found;
  }
  const unsaved = new UnsavedComment(toCommentedLine(target), commentId, body);
  byPlace.set(place, [...all, unsaved]);
  return unsaved;
}

export function forgetUnsavedComments(place: string, isForgotten: (unsaved: UnsavedComment) => boolean): void {
  const left = (byPlace.get(place) ?? []).filter((unsaved) => !isForgotten(unsaved));
  if (left.length > 0) byPlace.set(place, left);
  else byPlace.delete(place);
}
