/** No keys lead through a phone's lists. */
export function useActiveRow(): void {}
