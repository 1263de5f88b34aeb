import type { StreamItem } from "@/session/timeline/stream-item";
import { estimateStreamItemHeight } from "./estimate-stream-item-height";

/** The rows from `from` up to, but not including, `to`. */
export interface RowRange {
  from: number;
  to: number;
}

/** So many views are drawn above and below the one that is seen: who scrolls runs into no gap. */
const OVERSCAN = 1.5;
/** A phone draws slowly: it takes fewer rows at a time, and more often. */
const NARROW_OVERSCAN = 1;
/** As soon as fewer are left on one side, more are drawn. */
const LEAST_OVERSCAN = 0.75;
/** When even rows in view are missing, only so many are drawn with them at once: the rest can follow. */
const SPARE_OVERSCAN = 0.25;
/** Rows that are further away than this are taken out again. */
const MOST_OVERSCAN = 3;

/** How high rows were when they were last drawn, by the ids of their items. */
export type RowHeights = Map<string, number>;

interface RowTableOptions {
  items: readonly StreamItem[];
  mountedFrom: number;
  known: RowHeights;
  /** Whether the column is as wide as a phone. */
  isNarrow?: boolean;
}

/** Where each row of the settled history stands, drawn or not. */
export class RowTable {
  readonly items: readonly StreamItem[];
  /** From this one on, all rows are always drawn. */
  readonly mountedFrom: number;
  readonly #overscan: number;
  readonly #heights: Float64Array;
  readonly #tops: Float64Array;
  /** From this row on, the tops are out of date. */
  #changedFrom = 0;
  #indexes: Map<string, number> | undefined;

  constructor({ items, mountedFrom, known, isNarrow = false }: RowTableOptions) {
    this.items = items;
    this.mountedFrom = mountedFrom;
    this.#overscan = isNarrow ? NARROW_OVERSCAN : OVERSCAN;
    this.#heights = Float64Array.from(items, (item) => known.get(item.id) ?? estimateStreamItemHeight(item, isNarrow));
    this.#tops = new Float64Array(items.length + 1);
  }

  indexOf(id: string): number {
    this.#indexes ??= new Map(this.items.map((item, index) => [item.id, index]));
    return this.#indexes.get(id) ?? -1;
  }

  /** How high all rows of a range are together. */
  heightOf({ from, to }: RowRange): number {
    const tops = this.#getTops();
    return tops[to]! - tops[from]!;
  }

  setHeight(id: string, height: number): void {
    const index = this.indexOf(id);
    if (index < 0 || this.#heights[index] === height) return;
    this.#heights[index] = height;
    this.#changedFrom = Math.min(this.#changedFrom, index);
  }

  /**
   * Which rows to draw for a view that begins at `top` below the first row's top. The range that is drawn stays as long
   * as it reaches far enough and is not needlessly long.
   */
  getRange(top: number, viewHeight: number, drawn: RowRange): RowRange {
    const least = this.#findAround(top, viewHeight, LEAST_OVERSCAN);
    const most = this.#findAround(top, viewHeight, MOST_OVERSCAN);
    const isEnough = drawn.from <= least.from && drawn.to >= least.to;
    if (isEnough && drawn.from >= most.from && drawn.to <= most.to) return drawn;
    return this.#findAround(top, viewHeight, this.#overscan);
  }

  /** The same range where it has all rows of a view, or else one that has these and hardly more. */
  cover(top: number, viewHeight: number, drawn: RowRange): RowRange {
    const from = Math.min(this.#findRow(top), this.mountedFrom);
    const to = Math.min(this.#findRow(top + viewHeight) + 1, this.mountedFrom);
    const isCovered = from === to || (drawn.from <= from && drawn.to >= to);
    return isCovered ? drawn : this.#findAround(top, viewHeight, SPARE_OVERSCAN);
  }

  /** The same rows as in another table, or those of them that are left. */
  adopt(range: RowRange, before: RowTable): RowRange {
    if (before === this) return range;
    const left = before.items.slice(range.from, range.to).map(({ id }) => this.indexOf(id));
    const indexes = left.filter((index) => index >= 0);
    if (indexes.length === 0) return { from: this.mountedFrom, to: this.mountedFrom };
    return { from: Math.min(...indexes), to: Math.max(...indexes) + 1 };
  }

  #findAround(top: number, viewHeight: number, views: number): RowRange {
    const from = this.#findRow(top - views * viewHeight);
    return { from, to: this.#findRow(top + (1 + views) * viewHeight) + 1 };
  }

  /** The row at a height; above and below all rows, the first and the last. */
  #findRow(offset: number): number {
    const tops = this.#getTops();
    let [low, high] = [0, Math.max(0, this.items.length - 1)];
    while (low < high) {
      const middle = (low + high + 1) >> 1;
      if (tops[middle]! <= offset) low = middle;
      else high = middle - 1;
    }
    return low;
  }

  #getTops(): Float64Array {
    const [heights, tops] = [this.#heights, this.#tops];
    for (let index = this.#changedFrom; index < heights.length; index += 1)
      tops[index + 1] = tops[index]! + heights[index]!;
    this.#changedFrom = heights.length;
    return tops;
  }
}
