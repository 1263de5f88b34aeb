/** No keys lead through a phone's lists. */
export function useActiveRow(_row: object, _isActive: boolean): void {}
