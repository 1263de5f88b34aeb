export const SYNCED_LOADER_DOT_COUNT = 6;
/** For one full round. */
export const SYNCED_LOADER_DURATION_MS = 950;

/**
 * How brightly each dot shines, step by step: the light runs clockwise and leaves a trail. Two dots stand in each row,
 * the upper ones first.
 */
const SYNCED_LOADER_OPACITY_STATES = [
  [1, 0, 0.78, 0, 0.56, 0.34],
  [0.78, 1, 0.56, 0, 0.34, 0],
  [0.56, 0.78, 0.34, 1, 0, 0],
  [0.34, 0.56, 0, 0.78, 0, 1],
  [0, 0.34, 0, 0.56, 1, 0.78],
  [0, 0, 1, 0.34, 0.78, 0.56],
];

/** The step of all loaders at a time. */
export function getSyncedLoaderStep(time: number): number {
  "worklet";
  return Math.floor(((time % SYNCED_LOADER_DURATION_MS) * SYNCED_LOADER_DOT_COUNT) / SYNCED_LOADER_DURATION_MS);
}

export function getSyncedLoaderDotOpacity(step: number, dot: number): number {
  "worklet";
  return SYNCED_LOADER_OPACITY_STATES[step]?.[dot] ?? 0;
}
