import { isSameList } from "@/base/is-same-list";
import type { CheckoutDiffFile } from "@/protocol/checkout-records";
import { DIFF_FILE_HEADER_HEIGHT } from "@/ui/diff-stat/diff-file-header";
import { toHeadTarget } from "../reviews/head-target";
import { getInlineReviewThreadState, getTargetPath } from "../reviews/inline-review-thread-state";
import type { ReviewActions } from "../reviews/review-actions";
import type { DiffDocumentFile, DiffDocumentModel } from "./diff-document";
import type { DiffDocumentLook } from "./diff-look";
import { DiffFileBody } from "./file-body";

interface DiffDocumentInput {
  files: readonly CheckoutDiffFile[];
  collapsedFilePaths: ReadonlySet<string>;
  reviewActions?: Pick<ReviewActions, "commentsByTarget" | "editor"> | undefined;
}

interface KnownBody {
  body: DiffFileBody;
  reviewKey: string;
}

/**
 * Lays documents out in one look. Files are known by their records: one whose record it has seen before keeps its lines and
 * all that was measured of them, wherever it stands now, also after it was folded.
 */
export class DiffDocumentBuilder {
  readonly look: DiffDocumentLook;
  readonly #bodies = new WeakMap<CheckoutDiffFile, KnownBody>();
  readonly #places = new WeakMap<CheckoutDiffFile, DiffDocumentFile>();
  #last: DiffDocumentModel;

  constructor(look: DiffDocumentLook) {
    this.look = look;
    this.#last = { look, files: [], headHeight: 0, height: 0 };
  }

  /** Gives back the last document when this one is no different. */
  build({ files, collapsedFilePaths, reviewActions }: DiffDocumentInput): DiffDocumentModel {
    const reviewKeys = buildReviewKeys(reviewActions);
    const headHeight = getInlineReviewThreadState({ reviewTarget: toHeadTarget(), reviewActions })?.height ?? 0;
    let top = headHeight;
    const placed = files.map((file, fileIndex) => {
      const { path } = file;
      const isCollapsed = collapsedFilePaths.has(path);
      const body = isCollapsed ? null : this.#getBody(file, reviewKeys.get(path) ?? "", reviewActions);
      let place = this.#places.get(file);
      if (place?.fileIndex !== fileIndex || place.top !== top || place.body !== body) {
        const bodyTop = top + DIFF_FILE_HEADER_HEIGHT;
        place = { file, fileIndex, path, top, bodyTop, bottom: bodyTop + (body?.height ?? 0), isCollapsed, body };
        this.#places.set(file, place);
      }
      top = place.bottom;
      return place;
    });
    if (!isSameList(placed, this.#last.files) || headHeight !== this.#last.headHeight)
      this.#last = { look: this.look, files: placed, headHeight, height: top };
    return this.#last;
  }

  #getBody(file: CheckoutDiffFile, reviewKey: string, reviewActions: DiffDocumentInput["reviewActions"]): DiffFileBody {
    const known = this.#bodies.get(file);
    if (known?.reviewKey === reviewKey) return known.body;
    const body = new DiffFileBody(file, this.look, reviewKey ? reviewActions : undefined, known?.body);
    this.#bodies.set(file, { body, reviewKey });
    return body;
  }
}

/** What the heights of each file's comments depend on, by the file's path: which they are, and not what they say. */
function buildReviewKeys(reviewActions: DiffDocumentInput["reviewActions"]): Map<string, string> {
  const keys = new Map<string, string>();
  if (!reviewActions) return keys;
  const add = (path: string, part: unknown) => keys.set(path, (keys.get(path) ?? "") + JSON.stringify(part));
  const { commentsByTarget, editor } = reviewActions;
  for (const [key, comments] of [...commentsByTarget].toSorted(([one], [other]) => (one < other ? -1 : 1)))
    add(getTargetPath(key), [key, comments.map(({ id }) => id)]);
  if (editor) add(editor.target.filePath, { [editor.target.key]: editor.commentId });
  return keys;
}
