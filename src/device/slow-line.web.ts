const SLOW_MS = 1500;

/** Whether the app's own code was long on its way. */
export function isLineSlow(): boolean {
  return performance.getEntriesByType("resource").some(({ duration }) => duration > SLOW_MS);
}
