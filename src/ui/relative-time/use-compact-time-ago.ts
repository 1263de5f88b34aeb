import { useCallback, useSyncExternalStore } from "react";
import { describeCompactTimeAgo } from "@/base/compact-time-ago";
import { subscribeToRelativeTimeTick } from "./relative-time-ticks";

/** Keeps its label current while it is on screen. Empty without a date. */
export function useCompactTimeAgo(date: Date | null | undefined): string {
  const time = date?.getTime();
  const subscribe = useCallback(
    (onChange: () => void) => {
      let leave: (() => void) | undefined;
      function follow(): void {
        if (time === undefined) return;
        const { resolution } = describeCompactTimeAgo(new Date(time));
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
    [time],
  );
  return useSyncExternalStore(subscribe, () =>
    time === undefined ? "" : describeCompactTimeAgo(new Date(time)).label,
  );
}
