/** On a phone nobody is expected to have a keyboard. */
export function KeyboardShortcuts(): null {
  return null;
}
