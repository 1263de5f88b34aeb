import type { Rect } from "./floating-types";

function isBetween(value: number, from: number, to: number): boolean {
  return value >= from && value <= to;
}

/**
 * Whether the pointer is on the trigger, on its surface, or in the gap that it has to cross from one to the other.
 * The gap ends where the two do, so that the trigger's neighbours stay outside.
 */
export function isInHoverSafeZone(x: number, y: number, trigger: Rect, surface: Rect): boolean {
  const [left, right] = trigger.x < surface.x ? [trigger, surface] : [surface, trigger];
  const [upper, lower] = trigger.y < surface.y ? [trigger, surface] : [surface, trigger];
  const isIn = (rect: Rect) => isBetween(x, rect.x, rect.x + rect.width) && isBetween(y, rect.y, rect.y + rect.height);
  return (
    isIn(trigger) ||
    isIn(surface) ||
    (isBetween(x, left.x + left.width, right.x) &&
      isBetween(y, upper.y, Math.max(upper.y + upper.height, lower.y + lower.height))) ||
    (isBetween(y, upper.y + upper.height, lower.y) &&
      isBetween(x, left.x, Math.max(left.x + left.width, right.x + right.width)))
  );
}
