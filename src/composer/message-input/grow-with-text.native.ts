/** A phone's field does so by itself. */
export function growWithText(): void {}
