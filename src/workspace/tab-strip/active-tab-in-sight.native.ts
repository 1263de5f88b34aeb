/** On a phone one tab is shown at a time, without a row. */
export function useActiveTabInSight(_row: unknown, _activeTabId: string | null): void {}
