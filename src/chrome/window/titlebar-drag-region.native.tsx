/** A phone's app has no window to move. */
export function TitlebarDragRegion(): null {
  return null;
}
