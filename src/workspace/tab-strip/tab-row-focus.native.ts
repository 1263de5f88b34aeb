/** Phones have no focus that keys could move. */
export function useTabRowFocus(): void {}
