import { useEffect, useRef, useState, type RefObject } from "react";
import { createStore } from "zustand/vanilla";
import { isWeb } from "@/device/is-web";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { useHostFeature } from "@/session/host-features";
import type { StreamItem } from "@/session/timeline/stream-item";
import { planTimelinePromptJump } from "@/session/timeline/timeline-fetch-plans";
import { useSessionStore } from "@/session/use-session-store";
import { useStableEvent } from "@/ui/use-stable-event";
import type { StreamViewportHandle } from "../strategy/stream-viewport-props";
import { usePromptIndex } from "./use-prompt-index";

interface Options {
  serverId: string;
  agentId: string;
  /** What is settled of the conversation. */
  streamItems: readonly StreamItem[];
  enabled: boolean;
  viewport: RefObject<StreamViewportHandle | null>;
  /** Shows more of what is held, back to a row. Gives whether it was hidden. */
  revealLoadedHistory: (itemId: string) => boolean;
  /** The messages around a prompt could not be fetched. */
  onJumpError: () => void;
}

/** An index of all that the person has said, which tells where one reads and leads to any place in it. */
export function useChatOutline({
  serverId,
  agentId,
  streamItems,
  enabled: isWanted,
  viewport,
  revealLoadedHistory,
  onJumpError,
}: Options) {
  const hasIndex = useHostFeature(serverId, "agentTimelinePromptIndex");
  const epoch = useSessionStore(
    ({ sessions }) => sessions.get(serverId)?.agentTimelineCursor.get(agentId)?.epoch ?? null,
  );
  const enabled = isWeb && isWanted && hasIndex;
  const prompts = usePromptIndex({ serverId, agentId, epoch, streamItems, enabled });

  // Apart from what is drawn, since it changes while one scrolls.
  const [reading] = useState(() => createStore<{ seq: number | null }>(() => ({ seq: null })));

  const target = useRef<number | null>(null);
  const followJump = useStableEvent(() => {
    const item = streamItems.find(({ timelineCursor }) => timelineCursor && timelineCursor.seq === target.current);
    // What was hidden is drawn first, which brings us here again.
    if (!item || revealLoadedHistory(item.id)) return;
    viewport.current?.scrollToMessage?.(item.id);
    target.current = null;
  });
  useEffect(() => followJump());

  const jumpToPrompt = useStableEvent(async (seq: number) => {
    const isHeld = () =>
      useSessionStore
        .getState()
        .sessions.get(serverId)
        ?.agentStreamTail.get(agentId)
        ?.some(({ timelineCursor }) => timelineCursor?.seq === seq);
    target.current = seq;
    followJump();
    if (!epoch || isHeld()) return;
    try {
      await getHostRuntimeStore().fetchAgentTimeline(serverId, agentId, planTimelinePromptJump({ epoch, seq }));
    } catch (error) {
      console.warn("Failed to load a Chat outline window", error);
      onJumpError();
    }
    // Another jump may have taken its place.
    if (!isHeld() && target.current === seq) target.current = null;
  });
  return { prompts, reading, jumpToPrompt };
}
