/*
 * Works out the size of a terminal cell, first by estimate and then from measured text, and from
 * it the cursor's place and the number of cells that fit a layout. These are pure functions: the
 * caller keeps the metrics and hands in the rounding.
 */
import type { TerminalSize } from "../size/terminal-size";
import type { TerminalCellMetrics } from "../touch/terminal-selection";

type Round = (size: number) => number;

/** A cell is never less than a pixel. */
const snap = (size: number, round: Round) => Math.max(round(size), round(1), Number.EPSILON);

/** Before the font has been measured. */
export function estimateTerminalCellMetrics(fontSize: number, roundToNearestPixel: Round): TerminalCellMetrics {
  // Size 10 gives 6.2 by 13.5, which becomes 6 by 14 when rounding to whole numbers.
  return {
    cellWidth: snap(fontSize * 0.62, roundToNearestPixel),
    cellHeight: snap(fontSize * 1.35, roundToNearestPixel),
  };
}

export function resolveMeasuredTerminalCellMetrics({
  measuredTextWidth,
  measuredTextHeight,
  measureTextLength,
  roundToNearestPixel,
}: {
  measuredTextWidth: number;
  measuredTextHeight: number;
  /**
   * How many characters the measured text has; it must be above zero, as the width is divided by
   * it. Ten characters that measure 78 give 7.8 each before rounding.
   */
  measureTextLength: number;
  roundToNearestPixel: Round;
}): TerminalCellMetrics {
  return {
    cellWidth: snap(measuredTextWidth / measureTextLength, roundToNearestPixel),
    cellHeight: snap(measuredTextHeight, roundToNearestPixel),
  };
}

/** Null when the measurement brings nothing new. */
export function resolveTerminalGridMetricsMeasurement(
  previous: TerminalCellMetrics | null,
  measured: TerminalCellMetrics,
): TerminalCellMetrics | null {
  // With no previous metrics the first comparison fails, so the first measurement always counts as
  // new.
  const isSame = previous?.cellWidth === measured.cellWidth && previous.cellHeight === measured.cellHeight;
  return isSame ? null : measured;
}

export function resolveTerminalCursorOffset({
  cursorCol,
  cursorRow,
  metrics: { cellWidth, cellHeight },
}: {
  cursorCol: number;
  cursorRow: number;
  metrics: TerminalCellMetrics;
}): { x: number; y: number } {
  // Both count from 0, so the first cell is at the origin.
  return { x: cursorCol * cellWidth, y: cursorRow * cellHeight };
}

/** The whole cells that there is room for; null while that is not known. */
export function resolveMeasuredNativeTerminalSize({
  layout,
  metrics,
}: {
  layout: { width: number; height: number } | null;
  metrics: TerminalCellMetrics | null;
}): TerminalSize | null {
  // A layout without area counts as not known yet, rather than as the smallest terminal.
  if (!layout || !metrics || layout.width <= 0 || layout.height <= 0) return null;
  // Cells that would be cut off are not counted: 390 by 100 with cells of 8 by 18 gives 48 columns
  // and 5 rows.
  return {
    rows: Math.max(1, Math.floor(layout.height / metrics.cellHeight)),
    cols: Math.max(2, Math.floor(layout.width / metrics.cellWidth)),
  };
}
