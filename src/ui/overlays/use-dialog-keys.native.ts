import type { OverlayKeyEvent } from "./overlay-stack";

/** Phones have no keys for it. */
export function useDialogKeys(_list: object, _onKeyDown: (event: OverlayKeyEvent) => void): void {}
