/** A phone runs the app once. */
export function inOneTab<Result>(_name: string, run: () => Promise<Result>): Promise<Result> {
  return run();
}

/** There are none. */
export const knowsOtherTabs = (): boolean => true;

/** No more than one. */
export async function isInAnyTab(_name: string): Promise<boolean> {
  return false;
}
