export const LOGO_BOX = 96;
/** The light that crosses the logo starts and ends outside it. */
export const BAND_WIDTH = 120;
export const SWEEP_MS = 1800;
