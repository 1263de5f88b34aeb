/** On phones the system knows which control a key presses. */
export function isControlFocused(): boolean {
  return false;
}
