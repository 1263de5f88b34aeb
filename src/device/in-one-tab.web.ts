/**
 * Runs it once no other tab runs anything under this name; a tab that is closed or loaded anew runs nothing any more.
 * Browsers know of other tabs only on https and localhost: elsewhere it runs at once.
 */
export function inOneTab<Result>(name: string, run: () => Promise<Result>): Promise<Result> {
  return globalThis.isSecureContext ? navigator.locks.request(name, run) : run();
}
