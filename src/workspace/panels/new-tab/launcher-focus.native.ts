/** Phones have no focus that keys could move. */
export function useLauncherFocus(_panel: unknown, _use: object): void {}
