/** A touch that goes farther, or lasts longer, is no tap. */
export const TAP_SLOP = 10;
export const TAP_MS = 500;

/**
 * A finger that comes so soon after the view has moved is there to stop it. A single step is no movement: by that the view
 * keeps its place while files change.
 */
export const MOVING_MS = 100;
