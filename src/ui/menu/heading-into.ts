import type { Rect } from "../overlays/floating-types";

export interface Point {
  x: number;
  y: number;
}

/** Whether a pointer that moves from one point to the next, and goes on like that, comes to the side of this box. */
export function isHeadingInto(from: Point, to: Point, { x, y, width, height }: Rect): boolean {
  const side = to.x < x ? x : x + width;
  const step = to.x - from.x;
  const isBeside = to.x < x || to.x > side;
  if (!isBeside || step === 0 || Math.sign(step) !== Math.sign(side - to.x)) return false;
  const arrival = to.y + ((to.y - from.y) / step) * (side - to.x);
  return arrival >= y && arrival <= y + height;
}
