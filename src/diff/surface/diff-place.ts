import type { DiffDocumentModel } from "../model/diff-document";
import { fileAtDocumentOffset } from "../model/places";
import { resolveRelayoutScrollTop } from "../model/scroll-anchor";
import type { ReviewActions } from "../reviews/review-actions";
import { findEditorBottom } from "./find-editor-bottom";

/** The comment that is being written. */
interface ShownEditor {
  readonly key: string;
  readonly bottom: number;
}

/** What was shown last, and where. */
interface ShownDiff {
  readonly model: DiffDocumentModel;
  /** Where the reader belongs: a document can be too short to be scrolled that far. */
  readonly top: number;
  readonly scrollTop: number;
  /** Null when there is none in view. */
  readonly editor: ShownEditor | null;
  /** A view that is hidden or gone has no place of its own, and files change meanwhile. */
  readonly isHidden: boolean;
}

interface View {
  scrollTop: number;
  height: number;
}

/** Which file a reader was last taken to, in whichever diff. */
interface ServedRequest {
  name?: string;
}

/** A name for each request to bring a file into view. */
export const nameFocusRequest = (path: string, id: number | undefined): string => `${id ?? "initial"}:${path}`;

/** Where the reader of a diff is. Kept by whoever shows one diff after the other, it outlives the diff's view. */
export class DiffPlace {
  readonly #served: ServedRequest;
  #last: ShownDiff | undefined;
  #moves = 0;

  constructor(served: ServedRequest = {}) {
    this.#served = served;
  }

  /** For another diff, in which the reader goes on from here. */
  copy(): DiffPlace {
    const copy = new DiffPlace(this.#served);
    copy.#last = this.#last;
    return copy;
  }

  /** A count that grows whenever the reader goes elsewhere. */
  get moves(): number {
    return this.#moves;
  }

  /** Of the file at the top of the view. */
  get path(): string | undefined {
    return this.#last && fileAtDocumentOffset(this.#last.model, this.#last.top)?.path;
  }

  /**
   * To be called when a document has come into the view. Gives back where to scroll, so that the reader sees what they saw
   * before.
   */
  show(model: DiffDocumentModel, view: View, reviewActions: ReviewActions | undefined): number {
    const last = this.#last;
    const editor = findShownEditor(model, reviewActions);
    const before = last?.editor;
    // A comment's editor that has just opened scrolls the view to itself, and the view stays there. Any other
    // movement that the reader did not make is the browser's doing, as when a document has become shorter, and is
    // undone.
    const hasOpened = editor !== null && editor.key !== before?.key && !last?.isHidden;
    let top = hasOpened ? view.scrollTop : (last?.top ?? 0);
    if (last && last.model !== model && last.model.files.length > 0) {
      const isInView = before && before.bottom > top && before.bottom < top + view.height;
      const shift = isInView && editor?.key === before.key ? editor.bottom - before.bottom : undefined;
      top = resolveRelayoutScrollTop(last.model, model, top, shift);
    }
    this.#last = { model, top, scrollTop: top, editor, isHidden: false };
    return top;
  }

  /** The reader has scrolled. */
  scrollTo(scrollTop: number): void {
    if (!this.#last || this.#last.isHidden || this.#last.scrollTop === scrollTop) return;
    this.#last = { ...this.#last, top: scrollTop, scrollTop };
    this.#moves += 1;
  }

  /** Where `show` has led to, which may be less far. */
  arriveAt(scrollTop: number): void {
    if (this.#last) this.#last = { ...this.#last, scrollTop };
  }

  hide(): void {
    if (this.#last) this.#last = { ...this.#last, isHidden: true };
  }

  /** Whether this was the last request for a file that the reader was taken to. */
  hasServed(request: string): boolean {
    return request === this.#served.name;
  }

  serve(request: string): void {
    this.#served.name = request;
  }
}

function findShownEditor(model: DiffDocumentModel, reviewActions: ReviewActions | undefined): ShownEditor | null {
  const bottom = findEditorBottom(model, reviewActions?.editor);
  return bottom === null || !reviewActions?.unsaved ? null : { key: reviewActions.unsaved.key, bottom };
}
