/** In a compact window rows have room for a finger. In all others the text alone gives the height. */
export const COMPACT_ROW_HEIGHT = 40;
