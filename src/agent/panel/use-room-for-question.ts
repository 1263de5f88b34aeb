import { useState, useSyncExternalStore } from "react";
import { useWindowDimensions } from "react-native";
import type { TextSource } from "@/composer/message-input/text-source";
import { useSessionStore } from "@/session/use-session-store";

/** In lower windows, such as those of a phone on its side, there is room for a question or for the composer. */
const ROOM_FOR_BOTH = 480;

interface Options {
  serverId: string;
  agentId: string;
  /** Of the composer, which stays while there is text in it. */
  textSource: TextSource;
}

/**
 * Whether the composer makes room for what the agent asks, and what brings it back until that is answered. A phone's
 * keyboard makes the window low too: so the composer stays while a field in it has the focus, and `onFocus` and `onBlur`
 * of the view around it have to be told.
 */
export function useRoomForQuestion({ serverId, agentId, textSource }: Options) {
  const isLow = useWindowDimensions().height < ROOM_FOR_BOTH;
  const isAsking = useSessionStore(
    ({ sessions }) =>
      isLow &&
      [...(sessions.get(serverId)?.pendingPermissions.values() ?? [])].some((each) => each.agentId === agentId),
  );
  // The text is read only while a question waits, so that typing draws nothing the rest of the time.
  const isWriting = useSyncExternalStore(
    textSource.subscribe,
    () => isAsking && textSource.getSnapshot().trim() !== "",
  );
  const [hasFocus, setHasFocus] = useState(false);
  const [isWanted, setWanted] = useState(false);
  // Also afterwards: a press on one of its buttons takes the focus from the field.
  const isKept = isAsking && (isWanted || hasFocus);
  if (isWanted !== isKept) setWanted(isKept);
  return {
    isComposerAway: isAsking && !isWriting && !isKept,
    bringComposerBack: () => setWanted(true),
    focusHandlers: { onFocus: () => setHasFocus(true), onBlur: () => setHasFocus(false) },
  };
}
