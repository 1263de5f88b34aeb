/** On a phone every control is there anyway. */
export function useKeyboardWithin(_view: object, _isOpen: boolean): boolean {
  return false;
}
