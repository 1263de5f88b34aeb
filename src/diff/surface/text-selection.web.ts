import type { ReviewTarget } from "@/protocol/numbered-diff-rows";
import type { DiffDocumentModel } from "../model/diff-document";
import { fileAtDocumentOffset } from "../model/places";
import {
  carrySelection,
  hitTestDiffDocument,
  selectAllSource,
  selectCellSource,
  selectedSourceText,
  selectWord,
  type DiffHit,
  type DiffPosition,
  type DiffSelection,
} from "../model/selection";
import type { PaintedBodies } from "./painted-bodies";
import { MOVING_MS, TAP_MS, TAP_SLOP } from "./taps";

/** Not on a header, nor in a comment. */
export const isOnLines = ({ target }: Event) => target instanceof Element && target.matches("[data-diff-lines]");

interface Start {
  x: number;
  y: number;
  time: number;
  hit: DiffHit | null;
}

/** What is offered for a selection keeps clear of the finger, and within the view. */
const OFFER_GAP = 24;
const OFFER_WIDTH = 96;
/** Closer to an edge than this, the view moves along. */
const EDGE = 24;

const playNoMouse = (touch: Event) => touch.preventDefault();

/** In the document, below the finger that has selected something. */
export interface SelectedPlace {
  x: number;
  y: number;
}

/** Where a press on a line leads to a comment; absent where there are none. */
export type StartComment = ((target: ReviewTarget) => void) | undefined;

/**
 * Lets people select and copy painted lines as they would any text: by dragging, by a double or triple click, and with a
 * finger that rests on a word and then moves on. A press on a line's number, or a tap anywhere on the line, begins a comment.
 */
export class TextSelection {
  readonly #view: HTMLElement;
  readonly #bodies: PaintedBodies;
  readonly #onTouched: (place: SelectedPlace | null) => void;
  readonly #listening = new AbortController();
  #model: DiffDocumentModel | null = null;
  #startComment: StartComment;
  #selection: DiffSelection | null = null;
  #isFingerSelecting = false;
  #movedAt = -Infinity;
  #isMoving = false;

  /** `onTouched` hears where a finger has selected something, and when that is over. */
  constructor(view: HTMLElement, bodies: PaintedBodies, onTouched: (place: SelectedPlace | null) => void) {
    this.#view = view;
    this.#bodies = bodies;
    this.#onTouched = onTouched;
    const { signal } = this.#listening;
    view.addEventListener("pointerdown", (event) => this.#press(event), { signal });
    view.addEventListener("click", (event) => this.#count(event), { signal });
    view.addEventListener("keydown", (event) => this.#pressKey(event), { signal });
    const noticeScroll = ({ timeStamp }: Event) => {
      this.#isMoving = timeStamp - this.#movedAt < MOVING_MS;
      this.#movedAt = timeStamp;
    };
    view.addEventListener("scroll", noticeScroll, { signal, passive: true });
    document.addEventListener("copy", (event) => this.#copy(event), { signal });
    // Like any selection, it goes with a press elsewhere.
    const leave = ({ target }: Event) => {
      if (!view.contains(target as Node)) this.#select(null);
    };
    document.addEventListener("pointerdown", leave, { signal, capture: true });
  }

  dispose(): void {
    this.#listening.abort();
  }

  update(model: DiffDocumentModel, startComment: StartComment): void {
    this.#startComment = startComment;
    const previous = this.#model;
    this.#model = model;
    if (previous && previous !== model && this.#selection)
      this.#select(carrySelection(previous, model, this.#selection));
  }

  /** The line under the pointer. */
  findLine({ clientX, clientY }: Pick<MouseEvent, "clientX" | "clientY">): DiffHit | null {
    const { left, top } = this.#view.getBoundingClientRect();
    const y = clientY - top + this.#view.scrollTop;
    const file = this.#model && fileAtDocumentOffset(this.#model, y);
    if (!file) return null;
    return hitTestDiffDocument(this.#model!, {
      x: clientX - left,
      y,
      horizontalOffset: this.#bodies.offsetOf(file.path),
    });
  }

  readText(): string {
    return this.#selection && this.#model ? selectedSourceText(this.#model, this.#selection) : "";
  }

  clear(): void {
    this.#select(null);
  }

  #select(selection: DiffSelection | null): void {
    if (!selection) this.#onTouched(null);
    this.#selection = selection;
    this.#bodies.select(selection);
  }

  #press(event: PointerEvent): void {
    const { clientX: x, clientY: y, timeStamp: time, button, pointerType } = event;
    if (!isOnLines(event) || button !== 0) return;
    const start: Start = { x, y, time, hit: this.findLine(event) };
    const isMouse = pointerType === "mouse";
    if (!isMouse || start.hit?.isInGutter) this.#awaitTap(start, pointerType);
    else this.#drag(start, event);
  }

  #awaitTap({ x, y, time, hit }: Start, pointerType: string): void {
    const over = new AbortController();
    const { signal } = over;
    const isStopping = pointerType === "touch" && this.#isMoving && time - this.#movedAt < MOVING_MS;
    if (pointerType === "touch" && hit && !hit.isInGutter) {
      const timer = setTimeout(() => {
        over.abort();
        this.#selectByFinger(hit, { clientX: x, clientY: y });
      }, TAP_MS);
      // Whether a finger scrolls is asked when it comes, and only of those that listen then.
      const stay = (event: TouchEvent) => this.#isFingerSelecting && event.cancelable && event.preventDefault();
      const touched = new AbortController();
      this.#view.addEventListener("touchmove", stay, { passive: false, signal: touched.signal });
      for (const type of ["touchend", "touchcancel"])
        this.#view.addEventListener(type, () => touched.abort(), { signal: touched.signal });
      signal.addEventListener("abort", () => clearTimeout(timer));
      const move = (event: PointerEvent) => {
        if (Math.hypot(event.clientX - x, event.clientY - y) > TAP_SLOP) clearTimeout(timer);
      };
      window.addEventListener("pointermove", move, { signal });
    }
    const end = (event: PointerEvent) => {
      over.abort();
      if (event.pointerType === "touch" && this.#selection) return this.#select(null);
      const isTap = Math.hypot(event.clientX - x, event.clientY - y) <= TAP_SLOP && event.timeStamp - time <= TAP_MS;
      if (!isTap || isStopping || !hit?.target) return;
      this.#startComment?.(hit.target);
      // After a touch the browser also sends mouse events, which would take the focus from the comment. The touched
      // element gets `touchend` even if it has been removed from the page by then, so the listener is on that.
      if (event.pointerType === "touch")
        event.target?.addEventListener("touchend", playNoMouse, { once: true, passive: false });
    };
    window.addEventListener("pointerup", end, { signal });
    window.addEventListener("pointercancel", () => over.abort(), { signal });
    this.#listening.signal.addEventListener("abort", () => over.abort(), { signal });
  }

  /** A finger that has rested selects the word below it, and more as it goes on: the browser no longer scrolls by it then. */
  #selectByFinger(hit: DiffHit, start: Pick<MouseEvent, "clientX" | "clientY">): void {
    this.#select(selectWord(hit));
    this.#isFingerSelecting = true;
    const over = new AbortController();
    const { signal } = over;
    signal.addEventListener("abort", () => {
      this.#isFingerSelecting = false;
    });
    // A cancelled touch does not say where it was, so its last place is remembered.
    let finger = start;
    const follow = (event: PointerEvent) => {
      finger = event;
      const found = this.findLine(event);
      if (found && this.#selection) this.#extend(found.position);
    };
    const end = () => {
      over.abort();
      const { left, top, width } = this.#view.getBoundingClientRect();
      const x = Math.max(0, Math.min(finger.clientX - left, width - OFFER_WIDTH));
      if (this.#selection) this.#onTouched({ x, y: finger.clientY - top + this.#view.scrollTop + OFFER_GAP });
    };
    window.addEventListener("pointermove", follow, { signal });
    window.addEventListener("pointerup", end, { signal });
    window.addEventListener("pointercancel", end, { signal });
    // The browser's menu would lie over what is being selected.
    window.addEventListener("contextmenu", (event) => event.preventDefault(), { signal, capture: true });
    this.#listening.signal.addEventListener("abort", () => over.abort(), { signal });
  }

  #drag({ hit }: Start, event: PointerEvent): void {
    if (!hit) return this.#select(null);
    const { position } = hit;
    if (event.shiftKey && this.#selection) this.#select({ ...this.#selection, focus: position });
    else this.#select({ anchor: position, focus: position });
    const over = new AbortController();
    const { signal } = over;
    let pointer: Pick<MouseEvent, "clientX" | "clientY"> = event;
    let frame = 0;
    const follow = () => {
      const found = this.findLine(pointer);
      if (found && this.#selection) this.#extend(found.position);
    };
    const moveAlong = () => {
      const step = this.#stepAtEdge(pointer);
      if (step !== 0) {
        this.#view.scrollTop += step;
        follow();
      }
      frame = requestAnimationFrame(moveAlong);
    };
    frame = requestAnimationFrame(moveAlong);
    const move = (next: PointerEvent) => {
      pointer = next;
      follow();
    };
    const end = () => {
      cancelAnimationFrame(frame);
      over.abort();
    };
    window.addEventListener("pointermove", move, { signal });
    for (const type of ["pointerup", "pointercancel", "blur"]) window.addEventListener(type, end, { signal });
    this.#listening.signal.addEventListener("abort", end, { signal });
  }

  #extend(focus: DiffPosition): void {
    const { anchor, focus: before } = this.#selection!;
    const isSame =
      before.fileIndex === focus.fileIndex &&
      before.rowIndex === focus.rowIndex &&
      before.cellIndex === focus.cellIndex &&
      before.offset === focus.offset;
    if (!isSame) this.#select({ anchor, focus });
  }

  /** How far the view moves in a frame while the pointer is beyond its edge. */
  #stepAtEdge({ clientY }: Pick<MouseEvent, "clientY">): number {
    const { top, bottom } = this.#view.getBoundingClientRect();
    if (clientY < top + EDGE) return (clientY - top - EDGE) / 3;
    return clientY > bottom - EDGE ? (clientY - bottom + EDGE) / 3 : 0;
  }

  /** A double click selects a word, a third one the line. */
  #count(event: MouseEvent): void {
    if (event.detail < 2 || !isOnLines(event)) return;
    const hit = this.findLine(event);
    if (!hit || hit.isInGutter) return;
    if (event.detail === 2) this.#select(selectWord(hit));
    else this.#select(selectCellSource(hit));
  }

  #pressKey(event: KeyboardEvent): void {
    // Fields in comments have texts of their own.
    if (event.target !== this.#view || !this.#model) return;
    if (event.key.toLowerCase() === "a" && (event.ctrlKey || event.metaKey) && !event.shiftKey && !event.altKey) {
      event.preventDefault();
      this.#select(selectAllSource(this.#model, this.#selection?.focus));
    } else if (event.key === "Escape" && this.#selection) {
      event.stopPropagation();
      this.#select(null);
    }
  }

  #copy(event: ClipboardEvent): void {
    const { activeElement } = document;
    const isHere = activeElement === this.#view || activeElement === document.body;
    if (!isHere || !this.#selection || !this.#model || getSelection()?.toString()) return;
    const text = this.readText();
    if (!text) return;
    event.preventDefault();
    event.clipboardData?.setData("text/plain", text);
  }
}
