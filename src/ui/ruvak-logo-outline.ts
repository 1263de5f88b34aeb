/** The product's mark: one closed outline in a square of 700. */
export const RUVAK_LOGO_SIZE = 700;
export const RUVAK_LOGO_OUTLINE =
  "M143 598V282A222 222 0 1 1 466.2 479.6L547.8 561.2A52 52 0 0 1 474.2 634.8L328.2 488.8A52 52 0 0 1 365 400A118 118 0 1 0 247 282V598A52 52 0 0 1 143 598z";
/** Can be read on light and on dark. */
export const RUVAK_LOGO_COLOR = "#2e9e6b";
