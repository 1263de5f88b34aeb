/** Asked for the sake of the phone's home bar, which a browser keeps clear by itself. */
export function useKeyboardVisibility(_enabled = true): boolean {
  return false;
}
