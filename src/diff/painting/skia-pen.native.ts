import {
  ClipOp,
  listFontFamilies,
  matchFont,
  Skia,
  type SkCanvas,
  type SkPaint,
  type SkParagraph,
  type SkPicture,
} from "@shopify/react-native-skia";
import type { DiffTypography } from "../model/diff-look";
import type { DiffCanvas } from "./diff-canvas";

/** The code fonts of both kinds of phones. */
const fallbacks = ["Menlo", "SF Mono", "monospace", "System"];
const UNBOUNDED = 100_000;

export function nativeFontFamilies(configured: string): string[] {
  const names = configured.split(",").map((name) => name.trim().replace(/^["']|["']$/g, ""));
  return [...new Set([...names.filter(Boolean), ...fallbacks])];
}

/** Whether the letters may be joined, or come from another font: then the system has to set the text. */
export function requiresShaping(text: string): boolean {
  return /[^\t -~]|===?|!==?|=>|<=|>=|->|::|\+\+|--/.test(text);
}

/** Writes code in one font and size, and measures it as it is written. */
export class SkiaPen {
  readonly #families: string[];
  readonly #font;
  readonly #size: number;
  readonly #paints = new Map<string, SkPaint>();

  constructor({ family, size }: Pick<DiffTypography, "family" | "size">) {
    this.#families = nativeFontFamilies(family);
    const installed = new Set(listFontFamilies());
    const fontFamily = this.#families.find((name) => installed.has(name)) ?? "System";
    this.#font = matchFont({ fontFamily, fontSize: size });
    // As the system sets it: otherwise letters are rounded to whole pixels here, and not there.
    this.#font.setSubpixel(true);
    this.#font.setLinearMetrics(true);
    this.#size = size;
  }

  getPaint(color: string): SkPaint {
    let paint = this.#paints.get(color);
    if (!paint) {
      paint = Skia.Paint();
      paint.setColor(Skia.Color(color));
      this.#paints.set(color, paint);
    }
    return paint;
  }

  /** The paragraph is gone when this returns; what was painted of it stays. */
  #shape<Result>(text: string, color: string, read: (paragraph: SkParagraph) => Result): Result {
    const builder = Skia.ParagraphBuilder.Make({ maxLines: 1 });
    builder.pushStyle({ fontFamilies: this.#families, fontSize: this.#size, color: Skia.Color(color) });
    const paragraph = builder.addText(text).pop().build();
    try {
      paragraph.layout(UNBOUNDED);
      return read(paragraph);
    } finally {
      paragraph.dispose();
      builder.dispose();
    }
  }

  measure(text: string): number {
    if (!requiresShaping(text)) return this.#font.getTextWidth(text);
    return this.#shape(text, "black", (paragraph) => paragraph.getRectsForRange(0, text.length).reduce(rightmost, 0));
  }

  write(canvas: SkCanvas, text: string, x: number, baseline: number, color: string): void {
    if (!requiresShaping(text)) canvas.drawText(text, x, baseline, this.getPaint(color), this.#font);
    else
      this.#shape(text, color, (paragraph) =>
        paragraph.paint(canvas, x, baseline - (paragraph.getLineMetrics()[0]?.baseline ?? 0)),
      );
  }
}

const rightmost = (right: number, { x, width }: { x: number; width: number }) => Math.max(right, x + width);

/** What is painted into it, to be shown as often as one likes. */
export function recordPicture(
  pen: SkiaPen,
  { width, height }: { width: number; height: number },
  paint: (canvas: DiffCanvas) => void,
): SkPicture {
  const recorder = Skia.PictureRecorder();
  const canvas = recorder.beginRecording(Skia.XYWHRect(0, 0, width, height));
  paint({
    fillRect: (x, y, rectWidth, rectHeight, color) =>
      canvas.drawRect(Skia.XYWHRect(x, y, rectWidth, rectHeight), pen.getPaint(color)),
    fillText: (text, x, baseline, color) => pen.write(canvas, text, x, baseline, color),
    clip(x, clipWidth, shift, paintInside) {
      canvas.save();
      canvas.clipRect(Skia.XYWHRect(x, 0, clipWidth, height), ClipOp.Intersect, false);
      canvas.translate(-shift, 0);
      paintInside();
      canvas.restore();
    },
  });
  return recorder.finishRecordingAsPicture();
}
