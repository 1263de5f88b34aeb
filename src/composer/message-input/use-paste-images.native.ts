/** A phone's field takes text only; images come by the menu. */
export function usePasteImages(): void {}
