/** Phones have no focus that keys could move. */
export function useTabRowFocus(_row: unknown, _options: object): void {}
