import type { DiffDocumentFile, DiffDocumentModel } from "../model/diff-document";
import type { DiffFileBody } from "../model/file-body";
import { describeRows } from "../model/describe-rows";
import { rowsInBand } from "../model/places";
import { createSelectionReader, type DiffSelection } from "../model/selection";
import { Canvas2D, toCssFont } from "../painting/canvas-2d";
import type { DiffPalette } from "../painting/diff-palette";
import {
  getCodeArea,
  measurePaintedWidth,
  paintBackgrounds,
  paintCode,
  paintGutters,
  type CodeColumn,
  type ReadSelection,
} from "../painting/paint-diff";
import { paintGround } from "../painting/paint-ground";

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
  /** The coloured backgrounds to the right of the texts. Each lies under several slabs. */
  grounds: Map<number, HTMLCanvasElement>;
  /** How far the code was scrolled when it was painted. */
  offset: number;
}

/** A band of the lines, in an element of its own. */
interface Slab {
  element: HTMLCanvasElement;
  /** What of it was selected when it was painted. */
  selected: string;
  /** Of what is painted, from its top. */
  height: number;
}

/** The height of a canvas. Small ones come and go while scrolling without much to paint at a time. */
const SLAB_HEIGHT = 256;
const SLABS_ON_GROUND = 16;
/** Of what is painted around the view, so much is always there. */
const LEAST_AHEAD = 0.4;
/** Canvases of many different widths would each need new memory. */
const WIDTH_STEP = 64;

/**
 * Paints the lines of a document into its page: as canvases that lie in the scrolled content, so that the browser moves
 * them by itself. There are some for the lines in view, and for those around it.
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
    if (palette !== this.#palette || scale !== this.#scale)
      for (const body of this.#bodies.values()) this.#forgetAll(body);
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
      if (known.place.body !== place.body) this.#forgetAll(known);
      known.place = place;
      return;
    }
    const kept = this.#offsets.get(place.path);
    if (kept) elements.scroller.scrollLeft = kept;
    const offset = readOffset({ ...elements, place });
    this.#bodies.set(place.path, { ...elements, place, slabs: new Map(), grounds: new Map(), offset });
  }

  hide(path: string, { ground }: BodyElements): void {
    const body = this.#bodies.get(path);
    if (body?.ground !== ground) return;
    this.#offsets.set(path, body.offset);
    this.#forgetAll(body);
    this.#bodies.delete(path);
  }

  offsetOf(path: string): number {
    const body = this.#bodies.get(path);
    return body ? readOffset(body) : 0;
  }

  /**
   * Paints what has come into view, and what lies within `margin` around it. Nothing is painted until a part of that
   * margin is used up, since painting several canvases at a time costs the page little more than painting one.
   */
  paint(margin = this.#margin): void {
    this.#margin = margin;
    const { scrollTop, clientHeight } = this.#view;
    if (!this.#palette || clientHeight === 0) return;
    for (const body of this.#bodies.values()) {
      const offset = readOffset(body);
      if (offset !== body.offset) this.#forget(body);
      body.offset = offset;
      for (const [index, slab] of body.slabs)
        if (slab.height < this.#slabHeight && slab.height < this.#getPaintedHeight(body, index))
          this.#release(body, index, slab);
    }
    const find = (around: number) => this.#findSlabs(scrollTop - around, scrollTop + clientHeight + around);
    if (find(margin * LEAST_AHEAD).missing.length > 0) {
      const { missing, distant } = find(margin);
      for (const [body, index] of missing) {
        const last = distant.pop();
        if (last) this.#release(...last);
        this.#paintSlab(body, index);
      }
    }
    // Canvases that were not needed again still show what was painted before.
    for (const element of this.#spare) element.remove();
    this.#spare.length = 0;
  }

  /** What this band of the document lacks, and what is painted beyond it. */
  #findSlabs(from: number, to: number): { missing: [Body, number][]; distant: [Body, number, Slab][] } {
    const missing: [Body, number][] = [];
    const distant: [Body, number, Slab][] = [];
    for (const body of this.#bodies.values()) {
      const { bodyTop, bottom } = body.place;
      const first = Math.floor(Math.max(0, from - bodyTop) / this.#slabHeight);
      const end = Math.ceil((Math.min(bottom, to) - bodyTop) / this.#slabHeight);
      for (const [index, slab] of body.slabs) if (index < first || index >= end) distant.push([body, index, slab]);
      for (let index = first; index < end; index += 1) if (!body.slabs.has(index)) missing.push([body, index]);
    }
    return { missing, distant };
  }

  #release(body: Body, index: number, { element }: Slab): void {
    body.slabs.delete(index);
    this.#spare.push(element);
  }

  #forget(body: Body): void {
    for (const [index, slab] of body.slabs) this.#release(body, index, slab);
  }

  #forgetAll(body: Body): void {
    this.#forget(body);
    for (const ground of body.grounds.values()) ground.remove();
    body.grounds.clear();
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

  /** What a canvas costs is its memory: the first ones end with the view. */
  #getPaintedHeight(body: Body, index: number): number {
    const { top, height } = this.#getBand(body, index);
    if (this.#margin > 0) return height;
    const { scrollTop, clientHeight } = this.#view;
    return Math.min(height, Math.ceil(scrollTop + clientHeight - body.place.bodyTop - top));
  }

  #paintSlab(body: Body, index: number): void {
    const { offset, ground } = body;
    const { lines, top } = this.#getBand(body, index);
    const height = this.#getPaintedHeight(body, index);
    const { viewportWidth } = lines.look;
    const canvas = this.#canvas;
    // Until there is a ground, which takes longer, they are as wide as the view.
    const isFirst = this.#margin === 0;
    const textWidth = isFirst ? viewportWidth : measurePaintedWidth({ body: lines, top, height }, offset);
    const canvasWidth = Math.min(viewportWidth, Math.ceil(textWidth / WIDTH_STEP) * WIDTH_STEP);
    if (canvasWidth < viewportWidth) this.#layGround(body, Math.floor(index / SLABS_ON_GROUND));
    canvas.prepare(canvasWidth, height, this.#scale, this.#font);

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
    // Nothing has to be laid out anew for it.
    element.style.transform = `translateY(${top}px)`;
    if (element.parentElement !== ground) ground.append(element);
    body.slabs.set(index, { element, selected: this.#readSelection(body, index), height });
  }

  #layGround({ ground, grounds, place }: Body, index: number): void {
    if (grounds.has(index)) return;
    const body = place.body!;
    const whole = SLABS_ON_GROUND * this.#slabHeight;
    const top = index * whole;
    const height = Math.min(whole, body.height - top);
    const element = paintGround({ body, palette: this.#palette!, top, height, scale: this.#scale });
    ground.prepend(element);
    grounds.set(index, element);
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

/** The browser has to lay the page out for it, which is spared where nothing can be scrolled sideways. */
function readOffset({ place: { body }, scroller }: Pick<Body, "place" | "scroller">): number {
  return body && body.contentWidth > body.look.viewportWidth ? scroller.scrollLeft : 0;
}

function createElement(): HTMLCanvasElement {
  const element = document.createElement("canvas");
  // The pointer is on the lines, whichever canvas shows them.
  element.style.cssText = "position: absolute; left: 0; top: 0; pointer-events: none";
  return element;
}
