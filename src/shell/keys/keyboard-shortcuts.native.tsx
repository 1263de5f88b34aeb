/** Phones are taken to have no keyboard. */
export function KeyboardShortcuts(): null {
  return null;
}
