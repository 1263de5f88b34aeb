/** On a phone a screen reader goes from row to row by itself. */
export function useReadOut(_row: object, _isActive: boolean): void {}
