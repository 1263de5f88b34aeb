/** The room above and below the pills that lie over a conversation's end, in compact and in wide windows. */
export const COMPOSER_PILL_CLEARANCE = { compact: 8, wide: 10 };
export const COMPOSER_PILL_MIN_HEIGHT = 32;
/** So that a finger finds a pill on a phone. */
export const COMPOSER_PILL_HIT_SLOP = 6;
/** Between the last message and the pills. */
const TAIL_GAP = { compact: 24, wide: 20 };

export function resolveComposerPillClearance(isCompact: boolean): number {
  return COMPOSER_PILL_CLEARANCE[isCompact ? "compact" : "wide"];
}

/** What a conversation leaves free below its last message while there are pills. */
export function resolveComposerTrackTailClearance(isCompact: boolean): number {
  const gap = TAIL_GAP[isCompact ? "compact" : "wide"];
  return gap + COMPOSER_PILL_MIN_HEIGHT + resolveComposerPillClearance(isCompact);
}

/** How high the buttons stand that float over a conversation. */
export function resolveComposerTrackControlClearance(isCompact: boolean): number {
  return COMPOSER_PILL_MIN_HEIGHT + 2 * resolveComposerPillClearance(isCompact);
}
