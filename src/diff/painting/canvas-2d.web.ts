import { toFontStack } from "@/ui/theme/font-stack";
import type { DiffTypography } from "../model/diff-look";
import type { DiffCanvas } from "./diff-canvas";

const cssFonts = new Map<string, string>();

/** What people type as the name of a font may be none to the browser. */
export function toCssFont({ family, size }: Pick<DiffTypography, "family" | "size">): string {
  const typed = `${size}px ${family}`;
  let font = cssFonts.get(typed);
  if (!font) {
    const wanted = `${size}px ${toFontStack(family, "monospace")}`;
    font = CSS.supports("font", wanted) ? wanted : `${size}px monospace`;
    cssFonts.set(typed, font);
  }
  return font;
}

/**
 * Paints on a canvas that is never shown; the finished picture is handed to an element of the page. If one painted on
 * a visible element, the browser would copy it for each frame.
 *
 * Edges are laid on whole pixels of the screen: where two backgrounds meet between two pixels, a line would be seen.
 */
export class Canvas2D implements DiffCanvas {
  readonly #canvas = new OffscreenCanvas(1, 1);
  readonly #context = this.#canvas.getContext("2d", { alpha: false })!;
  #scale = 1;

  /** In the page's pixels. */
  prepare(width: number, height: number, scale: number, font: string): void {
    this.#scale = scale;
    const size = [Math.round(width * scale), Math.round(height * scale)] as const;
    if (this.#canvas.width !== size[0]) this.#canvas.width = size[0];
    if (this.#canvas.height !== size[1]) this.#canvas.height = size[1];
    this.#context.setTransform(scale, 0, 0, scale, 0, 0);
    if (this.#context.font !== font) this.#context.font = font;
  }

  /** Gives the picture to an element that takes nothing else. */
  show(element: HTMLCanvasElement): void {
    const { width, height } = this.#canvas;
    element.getContext("bitmaprenderer")!.transferFromImageBitmap(this.#canvas.transferToImageBitmap());
    element.style.width = `${width / this.#scale}px`;
    element.style.height = `${height / this.#scale}px`;
  }

  #snap(length: number): number {
    return Math.round(length * this.#scale) / this.#scale;
  }

  fillRect(x: number, y: number, width: number, height: number, color: string): void {
    const [left, top, right, bottom] = [this.#snap(x), this.#snap(y), this.#snap(x + width), this.#snap(y + height)];
    this.#context.fillStyle = color;
    this.#context.fillRect(left, top, right - left, bottom - top);
  }

  fillText(text: string, x: number, baseline: number, color: string): void {
    this.#context.fillStyle = color;
    this.#context.fillText(text, x, this.#snap(baseline));
  }

  clip(x: number, width: number, shift: number, paint: () => void): void {
    const context = this.#context;
    context.save();
    context.beginPath();
    context.rect(this.#snap(x), 0, width, this.#canvas.height / this.#scale);
    context.clip();
    context.translate(-this.#snap(shift), 0);
    paint();
    context.restore();
  }
}
