/** A touch that goes farther, or lasts longer, is no tap. */
export const TAP_SLOP = 10;
export const TAP_MS = 500;

/**
 * A finger that touches the view this soon after it has moved means to stop it, and does not tap. A single jump does
 * not count as movement: that is how the view keeps its place while files change.
 */
export const MOVING_MS = 100;
