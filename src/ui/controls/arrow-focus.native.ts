/** Phones have no focus that arrow keys could move. */
export const moveFocusWithArrows = undefined;
