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

/** Whether the composer makes room for what the agent asks, and what brings it back until that is answered. */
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
  const [isWanted, setWanted] = useState(false);
  if (isWanted && !isAsking) setWanted(false);
  return { isComposerAway: isAsking && !isWriting && !isWanted, bringComposerBack: () => setWanted(true) };
}
