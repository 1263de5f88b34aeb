/** All that painting a diff needs of a canvas. Each kind has one behind this. */
export interface DiffCanvas {
  fillRect: (x: number, y: number, width: number, height: number, color: string) => void;
  /** In the code's font, on one line. Letters that the font lacks come from others. */
  fillText: (text: string, x: number, baseline: number, color: string) => void;
  /** Until the function returns, paints only within this stretch, and everything moved to the left by `shift`. */
  clip: (x: number, width: number, shift: number, paint: () => void) => void;
}
