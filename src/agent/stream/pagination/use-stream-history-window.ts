import { useMemo, useState } from "react";
import type { StreamItem } from "@/session/timeline/stream-item";
import { useStableEvent } from "@/ui/use-stable-event";
import { placeHistoryWindow, widenHistoryWindow, type HistoryWindow } from "./history-window";

interface Options {
  /** The settled rows of one agent's conversation, from the oldest on. */
  items: readonly StreamItem[];
  loadRemoteOlder: () => Promise<boolean>;
  /** A row that is to be shown from the beginning on. */
  firstItemId?: string | undefined;
}

/** Which part of what is held of a conversation is shown. Lives as long as the view of one agent. */
export function useStreamHistoryWindow({ items, loadRemoteOlder, firstItemId }: Options) {
  const [held, setHeld] = useState<HistoryWindow>(() =>
    firstItemId ? widenHistoryWindow(items, placeHistoryWindow(undefined, items).start, firstItemId) : undefined,
  );
  const { start, window } = useMemo(() => placeHistoryWindow(held, items), [held, items]);
  if (window !== held) setHeld(window);

  /** Shows more of what is held, back to a row or by another lot. Whether there was more to show. */
  const revealLoadedHistory = useStableEvent((itemId?: string): boolean => {
    const wider = widenHistoryWindow(items, start, itemId);
    if (wider) setHeld(wider);
    return Boolean(wider);
  });
  /** What the device holds comes first, then what the host has. */
  const loadOlder = useStableEvent(async () => revealLoadedHistory() || loadRemoteOlder());
  return { start, hasLocalHistory: start > 0, revealLoadedHistory, loadOlder };
}
