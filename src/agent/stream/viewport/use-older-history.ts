import { useEffect, useState } from "react";
import { useStableEvent } from "@/ui/use-stable-event";
import type { StreamViewportProps } from "../strategy/stream-viewport-props";
import { OlderHistory } from "./older-history";

type Pagination = Pick<
  StreamViewportProps,
  "onNearHistoryStart" | "isLoadingOlderHistory" | "hasOlderHistory" | "olderHistoryProgressKey"
>;

/** `getDistance` tells how far the view is from the oldest row, and gives null while it can't be measured. */
export function useOlderHistory(
  { onNearHistoryStart, isLoadingOlderHistory, hasOlderHistory, olderHistoryProgressKey }: Pagination,
  getDistance: () => number | null,
) {
  const [isLoadingOlder, setLoadingOlder] = useState(false);
  const measure = useStableEvent(() => {
    const distanceFromHistoryStart = getDistance();
    if (distanceFromHistoryStart === null) return null;
    const progressKey = olderHistoryProgressKey;
    return { distanceFromHistoryStart, hasOlderHistory, isLoadingOlderHistory, isReady: true, progressKey };
  });
  const load = useStableEvent(onNearHistoryStart);
  const [olderHistory] = useState(() => new OlderHistory({ measure, load, onBusyChange: setLoadingOlder }));
  // What is known of older rows may have changed.
  useEffect(() => olderHistory.evaluate());
  useEffect(() => () => olderHistory.pause(), [olderHistory]);
  return { olderHistory, isLoadingOlder };
}
