import { useRef, useState } from "react";
import type { SessionState } from "@/session/session-state";
import { sessionStore } from "@/session/session-store";
import { useSessionStore } from "@/session/use-session-store";
import { useStableEvent } from "@/ui/use-stable-event";

interface Attempt {
  text: string;
  /** How many messages with this text the agent had before. */
  known: number;
}

/** How many messages with this text the host has told of. */
function countArrived(session: SessionState | undefined, agentId: string, text: string): number {
  const items = [session?.agentStreamTail.get(agentId), session?.agentStreamHead.get(agentId)].flatMap(
    (list) => list ?? [],
  );
  return items.filter((item) => item.kind === "user_message" && item.messageId && item.text.trim() === text).length;
}

interface Options {
  serverId: string;
  agentId: string;
  /** What an agent that is yet to be made would run on. Another choice is a new try, of which nothing has failed. */
  model?: string;
}

/** Why the last message was not sent, for as long as that is so: an answer can be lost though the message has arrived. */
export function useSendFailure({ serverId, agentId, model }: Options) {
  const attempt = useRef<Attempt>({ text: "", known: 0 });
  const [failure, setFailure] = useState<(Attempt & { error: string; model: string | undefined }) | null>(null);
  const hasArrived = useSessionStore(
    ({ sessions }) => failure !== null && countArrived(sessions.get(serverId), agentId, failure.text) > failure.known,
  );
  /**
   * To be called before a message is sent. Gives what has to be called when that has failed: another one may be on its way by
   * then, and its arrival says nothing of this one.
   */
  const beginSending = useStableEvent((message: string) => {
    const text = message.trim();
    const known = countArrived(sessionStore.getState().sessions.get(serverId), agentId, text);
    const begun = { text, known };
    attempt.current = begun;
    return () => void (attempt.current = begun);
  });
  const setSendError = useStableEvent((error: string | null) =>
    setFailure(error === null ? null : { ...attempt.current, error, model }),
  );
  const isOver = hasArrived || failure?.model !== model;
  return { sendError: isOver ? null : (failure?.error ?? null), beginSending, setSendError };
}
