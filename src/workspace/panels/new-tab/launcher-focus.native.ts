/** Phones have no focus that the keyboard could move. */
export function useLauncherFocus(): void {}
