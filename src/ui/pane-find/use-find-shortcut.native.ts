/**
 * Does nothing, so shared panes can call it without asking for the platform.
 */
export function useFindShortcut(_active: boolean, _open: () => boolean): void {}
