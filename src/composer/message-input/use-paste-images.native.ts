/** A phone's field takes text only; images come by the menu. */
export const usePasteImages: (options: object) => void = () => {};
