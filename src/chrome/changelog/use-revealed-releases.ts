import { startTransition, useCallback, useEffect, useState } from "react";

/** How many releases are drawn: one at first, so that the sheet opens at once, then a screenful, then as asked for. */
export function useRevealedReleases(enabled: boolean): { count: number; showMore: () => void } {
  const [count, setCount] = useState(1);
  useEffect(() => {
    if (!enabled) return;
    startTransition(() => setCount(5));
    return () => setCount(1);
  }, [enabled]);
  const showMore = useCallback(() => startTransition(() => setCount((shown) => shown + 10)), []);
  return { count, showMore };
}
