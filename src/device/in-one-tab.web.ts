/**
 * Runs it once no other tab runs anything under this name; a tab that is closed or loaded anew runs nothing any more.
 * Browsers know of other tabs only on https and localhost: elsewhere it runs at once.
 */
export function inOneTab<Result>(name: string, run: () => Promise<Result>): Promise<Result> {
  return globalThis.isSecureContext ? navigator.locks.request(name, run) : run();
}

/** Whether it can be told what other tabs run. */
export const knowsOtherTabs = (): boolean => globalThis.isSecureContext;

/** Whether a tab runs something under this name. False also where that can't be told. */
export async function isInAnyTab(name: string): Promise<boolean> {
  if (!globalThis.isSecureContext) return false;
  const { held } = await navigator.locks.query();
  return held?.some((lock) => lock.name === name) === true;
}
