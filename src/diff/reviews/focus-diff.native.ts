/** Touch needs no focus. */
export function focusDiff(_leaving: object | null): void {}
