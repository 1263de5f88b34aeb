import type { TFunction } from "i18next";
import { useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { announce } from "@/device/announce";
import type { AgentPermissionRequest } from "@/protocol/agent-permissions";
import { sessionStore } from "@/session/session-store";
import type { StreamItem } from "@/session/timeline/stream-item";
import type { PendingPermissionEntry } from "@/session/session-state";
import { useRetainedPanelActive } from "@/ui/retained-panel";
import { useStableEvent } from "@/ui/use-stable-event";
import { parseQuestionFormQuestions } from "../questions/question-form";

/** In characters. What is longer is cut off when it is read out. */
const MOST_SPOKEN = 600;
/** So long after the end of a turn, in milliseconds, its last words have come into the conversation. */
const LAST_WORDS_MS = 100;

interface Options {
  serverId: string;
  agentId: string;
  isTurnActive: boolean;
  permissions: ReadonlyMap<string, PendingPermissionEntry>;
}

/** Tells screen readers when the agent on screen has answered, and when it wants to know something. */
export function useSpokenAgent({ serverId, agentId, isTurnActive, permissions }: Options): void {
  const { t } = useTranslation();
  const isSeen = useRetainedPanelActive();
  const sayAnswer = useStableEvent(() => {
    const last = findLastSaid(serverId, agentId);
    if (!isSeen) return;
    if (last?.kind === "notification") announce(shorten(last.message));
    if (last?.kind === "assistant_message" && last.text)
      announce(t("agentStream.spoken.answered", { text: shorten(last.text) }));
  });
  const sayRequest = useStableEvent((request: AgentPermissionRequest) => {
    if (isSeen) announce(t("agentStream.spoken.asks", { text: shorten(describeRequest(request, t)) }));
  });

  const wasActive = useRef(isTurnActive);
  useEffect(() => {
    const hasEnded = wasActive.current && !isTurnActive;
    wasActive.current = isTurnActive;
    if (!hasEnded) return;
    const timer = setTimeout(sayAnswer, LAST_WORDS_MS);
    return () => clearTimeout(timer);
  }, [isTurnActive, sayAnswer]);

  const known = useRef(permissions);
  useEffect(() => {
    const newest = [...permissions].findLast(([key]) => !known.current.has(key))?.[1];
    known.current = permissions;
    if (newest) sayRequest(newest.request);
  }, [permissions, sayRequest]);
}

/** What was said last, by whomever; an error ends a turn in place of an answer. */
function findLastSaid(serverId: string, agentId: string): StreamItem | undefined {
  const session = sessionStore.getState().sessions.get(serverId);
  for (const items of [session?.agentStreamHead.get(agentId), session?.agentStreamTail.get(agentId)]) {
    const last = items?.findLast(
      (item) =>
        item.kind === "assistant_message" ||
        item.kind === "user_message" ||
        (item.kind === "notification" && item.level === "error"),
    );
    if (last) return last;
  }
  return undefined;
}

const shorten = (text: string) => (text.length > MOST_SPOKEN ? `${text.slice(0, MOST_SPOKEN)}…` : text);

function describeRequest({ kind, input, title, name, description }: AgentPermissionRequest, t: TFunction): string {
  const [question] = (kind === "question" && parseQuestionFormQuestions(input)) || [];
  if (question) return question.question;
  if (kind === "plan") return `${t("agentStream.permission.plan")}. ${t("agentStream.permission.question")}`;
  return [title || name || t("agentStream.permission.required"), description].filter(Boolean).join(". ");
}
