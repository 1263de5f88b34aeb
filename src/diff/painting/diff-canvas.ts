/** All that painting a diff needs of a canvas. Each kind has one behind this. */
export interface DiffCanvas {
  fillRect: (x: number, y: number, width: number, height: number, color: string) => void;
  /** In the code's font, on one line. Letters that the font lacks come from others. */
  fillText: (text: string, x: number, baseline: number, color: string) => void;
  /**
   * Runs `paint`. What that paints is moved to the left by `shift`, and shows only within the stretch from `x` on
   * that is `width` wide.
   */
  clip: (x: number, width: number, shift: number, paint: () => void) => void;
}
