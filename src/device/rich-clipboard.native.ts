/** Phones take plain text. */
export function getRichClipboardWriter(): null {
  return null;
}
