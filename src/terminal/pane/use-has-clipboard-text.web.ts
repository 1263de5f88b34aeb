function refresh(): void {}

/** A page would have to ask the person before it could know: so there may always be some. */
export function useHasClipboardText(_occasion: unknown): [boolean, () => void] {
  return [true, refresh];
}
