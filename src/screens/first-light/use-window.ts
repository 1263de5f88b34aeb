import { useState } from "react";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { selectAgentTimelineState } from "@/session/session-selectors";
import type { StreamItem } from "@/session/timeline/stream-item";
import { planTimelineOlderFetch } from "@/session/timeline/timeline-fetch-plans";
import { useSessionStore } from "@/session/use-session-store";

/** So many things are drawn at first, and with each look further back. */
const STEP = 100;

/** The newest part of a conversation, as far back as the person has asked for: a long one is too much to draw at once. */
export function useWindow(serverId: string, agentId: string, items: readonly StreamItem[]) {
  const [before, setBefore] = useState<string>();
  const [isLoading, setLoading] = useState(false);
  const hasOlder = useSessionStore(({ sessions }) => {
    const timeline = selectAgentTimelineState(sessions.get(serverId), agentId);
    return timeline.status === "synced" && timeline.older === "available";
  });
  const anchor = items.findIndex(({ id }) => id === before);
  const start = Math.max(0, (anchor < 0 ? items.length : anchor) - STEP);

  /** What the device doesn't hold comes from the host, and joins what is shown. */
  async function showEarlier(): Promise<void> {
    setBefore(items[start + 1]?.id); // the first may become one with what comes before it
    const range = useSessionStore.getState().sessions.get(serverId)?.agentTimelineCursor.get(agentId);
    if (start >= STEP || !hasOlder || !range) return;
    setLoading(true);
    try {
      const plan = planTimelineOlderFetch({ epoch: range.epoch, seq: range.startSeq });
      await getHostRuntimeStore().fetchAgentTimeline(serverId, agentId, plan);
    } finally {
      setLoading(false);
    }
  }
  return { start, hasEarlier: start > 0 || hasOlder, isLoading, showEarlier };
}
