/** Phones copy plain text only. */
export function getRichClipboardWriter(): null {
  return null;
}
