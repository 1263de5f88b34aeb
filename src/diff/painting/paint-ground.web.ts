import type { DiffFileBody } from "../model/file-body";
import type { DiffPalette } from "./diff-palette";
import { paintBackgrounds } from "./paint-diff";

interface Ground {
  body: DiffFileBody;
  palette: DiffPalette;
  top: number;
  height: number;
  /** Pixels of the screen in one of the page. */
  scale: number;
}

/**
 * The backgrounds of many lines, without any text. The picture has one pixel for each column and is stretched over the
 * lines' whole width, so that it takes next to no memory.
 */
export function paintGround({ body, palette, top, height, scale }: Ground): HTMLCanvasElement {
  const { layout, viewportWidth } = body.look;
  const columns = layout === "split" ? 2 : 1;
  const canvas = new OffscreenCanvas(columns, Math.round(height * scale));
  const context = canvas.getContext("2d", { alpha: false })!;
  const toColumn = (x: number) => Math.round((x * columns) / viewportWidth);
  const fillRect = (x: number, y: number, width: number, rectHeight: number, color: string) => {
    const [left, upper] = [toColumn(x), Math.round(y * scale)];
    context.fillStyle = color;
    context.fillRect(left, upper, toColumn(x + width) - left, Math.round((y + rectHeight) * scale) - upper);
  };
  paintBackgrounds({ canvas: { fillRect, fillText() {}, clip() {} }, palette, body, top, height });

  const element = document.createElement("canvas");
  element.getContext("bitmaprenderer")!.transferFromImageBitmap(canvas.transferToImageBitmap());
  // Whole pixels of the screen, or the colours would not end where those of the texts do.
  element.style.cssText = `position: absolute; left: 0; top: ${top}px; width: 100%; height: ${canvas.height / scale}px; image-rendering: pixelated; pointer-events: none`;
  return element;
}
