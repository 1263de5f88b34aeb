import { useCallback, useSyncExternalStore } from "react";
import { describeCompactTimeAgo } from "@/base/compact-time-ago";
import { subscribeToRelativeTimeTick } from "./relative-time-ticks";

/**
 * Keeps its label current while it is on screen. Empty without a date. `describe` is for a place that has other words for
 * it, and always the same function.
 */
export function useCompactTimeAgo(date: Date | null | undefined, describe = describeCompactTimeAgo): string {
  const time = date?.getTime();
  const subscribe = useCallback(
    (onChange: () => void) => {
      let leave: (() => void) | undefined;
      function follow(): void {
        if (time === undefined) return;
        const { resolution } = describe(new Date(time));
        if (resolution === "static") return;
        // As it ages, it has to be looked at less often.
        leave = subscribeToRelativeTimeTick(resolution, () => {
          leave?.();
          follow();
          onChange();
        });
      }
      follow();
      return () => leave?.();
    },
    [time, describe],
  );
  return useSyncExternalStore(subscribe, () => (time === undefined ? "" : describe(new Date(time)).label));
}
