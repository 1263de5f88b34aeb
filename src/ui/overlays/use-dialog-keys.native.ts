import type { DialogKey } from "./dialog-key";

/** Phones have no keys for it. */
export function useDialogKeys(_list: object, _onKeyDown: (pressed: DialogKey) => void): void {}
