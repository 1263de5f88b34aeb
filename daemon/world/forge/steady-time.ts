/** In whole milliseconds. The host's own clock can be wrong, and be put right by years. */
export const steadyTime = (): number => Math.floor(performance.now());
