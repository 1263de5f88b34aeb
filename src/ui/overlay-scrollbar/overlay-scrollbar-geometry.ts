export interface ScrollMetrics {
  /** How far the content is scrolled. */
  offset: number;
  viewportSize: number;
  contentSize: number;
}

export interface ThumbGeometry {
  size: number;
  offset: number;
  /** How far the content scrolls for each pixel that the thumb moves. */
  scrollPerPixel: number;
}

/** The thumb has to be easy to get hold of, however long the content is. */
const LEAST_SIZE = 36;

/** Where a scroll bar's thumb stands in a track as long as the view. Null where nothing can be scrolled. */
export function getThumbGeometry({ offset, viewportSize, contentSize }: ScrollMetrics): ThumbGeometry | null {
  const range = contentSize - viewportSize;
  if (range <= 0 || viewportSize <= 0) return null;
  const size = Math.min(viewportSize, Math.max(LEAST_SIZE, viewportSize ** 2 / contentSize));
  const way = viewportSize - size;
  const part = Math.min(1, Math.max(0, offset / range));
  return { size, offset: part * way, scrollPerPixel: way > 0 ? range / way : 0 };
}
