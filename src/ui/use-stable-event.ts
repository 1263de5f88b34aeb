import { useCallback, useInsertionEffect, useRef } from "react";

/** A function that stays the same for good and always calls the latest callback. Not for use while rendering. */
export function useStableEvent<Args extends unknown[], Result>(
  callback: (...args: Args) => Result,
): (...args: Args) => Result {
  const latest = useRef(callback);
  useInsertionEffect(() => {
    latest.current = callback;
  });
  return useCallback((...args) => latest.current(...args), []);
}
