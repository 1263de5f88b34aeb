/** Browsers report fractions of a pixel: less than this is no way to go. */
export const SCROLL_TOLERANCE = 0.5;

export function canElementScrollInDirection(element: Element, axis: "x" | "y", delta: number): boolean {
  const style = getComputedStyle(element);
  if (!/auto|scroll|overlay/.test(axis === "x" ? style.overflowX : style.overflowY)) return false;
  const [position, range] =
    axis === "x"
      ? [element.scrollLeft, element.scrollWidth - element.clientWidth]
      : [element.scrollTop, element.scrollHeight - element.clientHeight];
  if (range <= SCROLL_TOLERANCE || delta === 0) return false;
  return delta > 0 ? position < range - SCROLL_TOLERANCE : position > SCROLL_TOLERANCE;
}
