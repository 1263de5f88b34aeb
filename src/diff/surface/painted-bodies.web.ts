import type { DiffDocumentFile, DiffDocumentModel } from "../model/diff-document";
import type { DiffFileBody } from "../model/file-body";
import { describeRows } from "../model/describe-rows";
import { rowsInBand } from "../model/places";
import { createSelectionReader, type DiffSelection } from "../model/selection";
import { Canvas2D, toCssFont } from "../painting/canvas-2d";
import type { DiffPalette } from "../painting/diff-palette";
import {
  getCodeArea,
  paintBackgrounds,
  paintCode,
  paintGutters,
  type CodeColumn,
  type ReadSelection,
} from "../painting/paint-diff";

/** The elements of one file's body. */
export interface BodyElements {
  /** Scrolls sideways. */
  scroller: HTMLElement;
  /** As wide as the view, and always in it: the canvases go in here. */
  ground: HTMLElement;
  /** The lines in view as text, for those who do not see them. */
  text: HTMLElement;
}

interface Body extends BodyElements {
  place: DiffDocumentFile;
  slabs: Map<number, Slab>;
  /** How far the code was scrolled when it was painted. */
  offset: number;
}

/** A band of the lines, in an element of its own. */
interface Slab {
  element: HTMLCanvasElement;
  /** What of it was selected when it was painted. */
  selected: string;
}

/** The height of a canvas. Small ones come and go while scrolling without much to paint at a time. */
const SLAB_HEIGHT = 256;
/** As many canvases wait to be used again. */
const MOST_SPARE = 8;

/**
 * Paints the lines of a document into its page: as canvases that lie in the scrolled content, so that the browser moves
 * them by itself. There are some for the lines in view, and half a view ahead.
 */
export class PaintedBodies {
  readonly #view: HTMLElement;
  readonly #bodies = new Map<string, Body>();
  readonly #offsets = new Map<string, number>();
  readonly #spare: HTMLCanvasElement[] = [];
  readonly #canvas = new Canvas2D();
  #palette: DiffPalette | null = null;
  #scale = 1;
  #font = "";
  #margin = 0;
  #model: DiffDocumentModel | null = null;
  #selection: DiffSelection | null = null;

  /** The view is what scrolls up and down. */
  constructor(view: HTMLElement) {
    this.#view = view;
  }

  /** Paints nothing yet: that is for `paint`, once everything has its place. */
  setLook(model: DiffDocumentModel, palette: DiffPalette, scale: number): void {
    if (palette !== this.#palette || scale !== this.#scale) this.#forgetAll();
    this.#model = model;
    this.#palette = palette;
    this.#scale = scale;
    this.#font = toCssFont(model.look.typography);
  }

  select(selection: DiffSelection | null): void {
    this.#selection = selection;
    for (const body of this.#bodies.values())
      for (const [index, slab] of body.slabs)
        if (slab.selected !== this.#readSelection(body, index)) this.#release(body, index, slab);
    this.paint();
  }

  /** Keeps what is painted for as long as the file's lines are the very same, wherever the file is now. */
  show(place: DiffDocumentFile, elements: BodyElements): void {
    const known = this.#bodies.get(place.path);
    if (known?.ground === elements.ground) {
      if (known.place.body !== place.body) this.#forget(known);
      known.place = place;
      return;
    }
    elements.scroller.scrollLeft = this.#offsets.get(place.path) ?? 0;
    this.#bodies.set(place.path, { ...elements, place, slabs: new Map(), offset: elements.scroller.scrollLeft });
  }

  hide(path: string, { ground }: BodyElements): void {
    const body = this.#bodies.get(path);
    if (body?.ground !== ground) return;
    this.#offsets.set(path, body.offset);
    this.#forget(body);
    this.#bodies.delete(path);
  }

  offsetOf(path: string): number {
    return this.#bodies.get(path)?.scroller.scrollLeft ?? 0;
  }

  /** Paints what has come into view, or so close to it, and gives up what has gone farther. */
  paint(margin = this.#margin): void {
    this.#margin = margin;
    const { scrollTop, clientHeight } = this.#view;
    if (!this.#palette || clientHeight === 0) return;
    const slabHeight = this.#slabHeight;
    const [from, to] = [scrollTop - margin, scrollTop + clientHeight + margin];
    const missing: [Body, number][] = [];
    for (const body of this.#bodies.values()) {
      const { bodyTop, bottom } = body.place;
      const first = Math.floor(Math.max(0, from - bodyTop) / slabHeight);
      const end = Math.ceil((Math.min(bottom, to) - bodyTop) / slabHeight);
      const offset = body.scroller.scrollLeft;
      if (offset !== body.offset) this.#forget(body);
      body.offset = offset;
      for (const [index, slab] of body.slabs) if (index < first || index >= end) this.#release(body, index, slab);
      for (let index = first; index < end; index += 1) if (!body.slabs.has(index)) missing.push([body, index]);
    }
    for (const [body, index] of missing) this.#paintSlab(body, index);
    // Those that were not needed again still show what they had.
    for (const element of this.#spare) element.remove();
  }

  #release(body: Body, index: number, { element }: Slab): void {
    body.slabs.delete(index);
    if (this.#spare.length < MOST_SPARE) this.#spare.push(element);
    else element.remove();
  }

  #forget(body: Body): void {
    for (const [index, slab] of body.slabs) this.#release(body, index, slab);
  }

  #forgetAll(): void {
    for (const body of this.#bodies.values()) this.#forget(body);
  }

  /** Whole pixels of the screen, or there would be gaps. */
  get #slabHeight(): number {
    return Math.round(SLAB_HEIGHT * this.#scale) / this.#scale;
  }

  #getBand({ place }: Body, index: number): { lines: DiffFileBody; top: number; height: number } {
    const lines = place.body!;
    const top = index * this.#slabHeight;
    return { lines, top, height: Math.min(this.#slabHeight, lines.height - top) };
  }

  #createReader({ place: { fileIndex } }: Body): ReadSelection | undefined {
    if (!this.#selection || !this.#model) return undefined;
    const read = createSelectionReader(this.#model, this.#selection);
    return (...cell) => read(fileIndex, ...cell);
  }

  /** Says the same for as long as no more and no less of a slab is selected. */
  #readSelection(body: Body, index: number): string {
    const read = this.#createReader(body);
    if (!read) return "";
    const { lines, top, height } = this.#getBand(body, index);
    return rowsInBand(lines, top, top + height)
      .flatMap((row) => (row.kind === "line" ? row.cells.map((cell, side) => cell && read(row.index, side, cell)) : []))
      .join(";");
  }

  #paintSlab(body: Body, index: number): void {
    const { offset, ground } = body;
    const { lines, top, height } = this.#getBand(body, index);
    const { viewportWidth } = lines.look;
    const canvas = this.#canvas;
    canvas.prepare(viewportWidth, height, this.#scale, this.#font);

    const band = { canvas, palette: this.#palette!, body: lines, top, height };
    const readSelection = this.#createReader(body);
    paintBackgrounds(band);
    const columns: CodeColumn[] = lines.look.layout === "split" ? ["unified", "left", "right"] : ["unified"];
    for (const column of columns) {
      const { x, width } = getCodeArea(lines, column);
      canvas.clip(x, width, offset, () => paintCode(band, { column, from: offset, to: offset + width, readSelection }));
    }
    paintGutters(band);

    const element = this.#spare.pop() ?? createElement();
    canvas.show(element);
    element.style.top = `${top}px`;
    if (element.parentElement !== ground) ground.append(element);
    body.slabs.set(index, { element, selected: this.#readSelection(body, index) });
  }

  /** Writes the lines in view down for screen readers. */
  describe(): void {
    const { scrollTop, clientHeight } = this.#view;
    for (const { place, text } of this.#bodies.values()) {
      const top = scrollTop - place.bodyTop;
      const rows = rowsInBand(place.body!, top, top + clientHeight);
      text.style.top = `${rows[0]?.top ?? 0}px`;
      text.textContent = describeRows(rows);
    }
  }
}

function createElement(): HTMLCanvasElement {
  const element = document.createElement("canvas");
  element.style.cssText = "position: absolute; left: 0";
  return element;
}
