import type { DiffHit } from "../model/selection";
import type { TextSelection } from "./text-selection";

/** Less than a line is high. */
const STEP = 8;
/** The header of a file covers so much at the view's top. */
const COVERED = 40;

interface Place {
  cellIndex: number;
  /** In the document. */
  y: number;
}

interface LineCursorOptions {
  view: HTMLElement;
  selection: TextSelection;
  /** Shows which line is meant, or none. */
  onMove: (hit: DiffHit | null) => void;
  onStartComment: (target: NonNullable<DiffHit["target"]>) => void;
}

/** Brings the keyboard to a line to comment on: Enter marks one, the arrows lead on, and Enter begins the comment. */
export class LineCursor {
  readonly #options: LineCursorOptions;
  #marked: DiffHit | null = null;
  #last: Place = { cellIndex: 0, y: 0 };

  constructor(options: LineCursorOptions) {
    this.#options = options;
  }

  /** To be called with the keys that go to the view itself. */
  press(event: KeyboardEvent): void {
    if (event.ctrlKey || event.metaKey || event.altKey || event.shiftKey) return;
    if (!this.#marked && event.key !== "Enter") return;
    const next = this.#marked ? this.#follow(event.key, this.#marked) : this.#begin();
    if (next === undefined) return;
    event.preventDefault();
    event.stopPropagation();
    this.#mark(next);
  }

  leave(): void {
    if (this.#marked) this.#mark(null);
  }

  #begin(): DiffHit | undefined {
    const { scrollTop, clientHeight } = this.#options.view;
    const isInView = this.#last.y > scrollTop + COVERED && this.#last.y < scrollTop + clientHeight;
    return this.#find(isInView ? this.#last : { cellIndex: 0, y: scrollTop + COVERED }, STEP) ?? undefined;
  }

  /** Undefined for a key that has no meaning here. */
  #follow(key: string, marked: DiffHit): DiffHit | null | undefined {
    const { cellIndex } = marked.position;
    const top = marked.file.bodyTop + marked.row.top;
    switch (key) {
      case "ArrowDown":
        return this.#find({ cellIndex, y: top + marked.row.height + 1 }, STEP) ?? marked;
      case "ArrowUp":
        return this.#find({ cellIndex, y: top - 1 }, -STEP) ?? marked;
      case "ArrowLeft":
      case "ArrowRight": {
        const beside = this.#findAt({ cellIndex: key === "ArrowLeft" ? 0 : 1, y: top + STEP });
        return beside?.target ? beside : marked;
      }
      case "Enter": {
        // An agent may have written above meanwhile.
        const now = this.#findAt({ cellIndex, y: top + STEP });
        if (now?.target?.key !== marked.target!.key || now.target.content !== marked.target!.content) return now;
        this.#options.onStartComment(now.target);
        return null;
      }
      case "Escape":
        return null;
      default:
        return undefined;
    }
  }

  /** The first line from there on that takes a comment, on the same side where it has one. */
  #find({ cellIndex, y: from }: Place, step: number): DiffHit | null {
    const { scrollHeight } = this.#options.view;
    for (let y = from; y >= 0 && y < scrollHeight; y += step) {
      const hit = this.#findAt({ cellIndex, y }) ?? this.#findAt({ cellIndex: 1 - cellIndex, y });
      if (hit?.target) return hit;
    }
    return null;
  }

  #findAt({ cellIndex, y }: Place): DiffHit | null {
    const { view, selection } = this.#options;
    const { left, top } = view.getBoundingClientRect();
    // Where old and new lines stand below each other, there is the same line.
    const x = (cellIndex * view.clientWidth) / 2 + 1;
    return selection.findLine({ clientX: left + x, clientY: top + y - view.scrollTop });
  }

  #mark(hit: DiffHit | null): void {
    const { view, onMove } = this.#options;
    this.#marked = hit;
    if (hit) {
      const y = hit.file.bodyTop + hit.row.top;
      this.#last = { cellIndex: hit.position.cellIndex, y: y + STEP };
      if (y < view.scrollTop + COVERED) view.scrollTop = y - COVERED;
      const bottom = y + hit.row.height;
      if (bottom > view.scrollTop + view.clientHeight) view.scrollTop = bottom - view.clientHeight;
    }
    onMove(hit);
  }
}
