/** Phones have no keys for it. */
export function useDialogKeys(): void {}
