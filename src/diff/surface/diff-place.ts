import type { DiffDocumentModel } from "../model/diff-document";

/** What was shown last, and where. */
interface ShownDiff {
  readonly model: DiffDocumentModel;
  readonly top: number;
  /** A view that is hidden or gone has no place of its own, and files change meanwhile. */
  readonly isHidden: boolean;
}

/** Where the reader of a diff is. Kept by whoever shows one diff after the other, it outlives the diff's view. */
export class DiffPlace {
  #last: ShownDiff | undefined;
  #servedRequest: string | undefined;

  get last(): ShownDiff | undefined {
    return this.#last;
  }

  keep(model: DiffDocumentModel, top: number): void {
    this.#last = { model, top, isHidden: false };
  }

  scrollTo(top: number): void {
    if (this.#last) this.#last = { ...this.#last, top };
  }

  hide(): void {
    if (this.#last) this.#last = { ...this.#last, isHidden: true };
  }

  /** Whether this was the last request for a file that the reader was taken to. */
  hasServed(request: string): boolean {
    return request === this.#servedRequest;
  }

  serve(request: string): void {
    this.#servedRequest = request;
  }
}
