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
    const last = findLastSaid({ serverId, agentId, isNextTurnActive: isTurnActive });
    if (!isSeen) return;
    if (last?.kind === "notification") announce(shorten(last.message));
    if (last?.kind === "assistant_message" && last.text)
      announce(t("agentStream.spoken.answered", { text: shorten(last.text) }));
  });
  const sayRequest = useStableEvent((request: AgentPermissionRequest) => {
    if (isSeen) announce(t("agentStream.spoken.asks", { text: shorten(describeRequest(request, t)) }));
  });

  const wasActive = useRef(isTurnActive);
  const lastWords = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => {
    const hasEnded = wasActive.current && !isTurnActive;
    wasActive.current = isTurnActive;
    const finish = () => {
      clearTimeout(lastWords.current);
      lastWords.current = undefined;
      sayAnswer();
    };
    if (hasEnded) lastWords.current = setTimeout(finish, LAST_WORDS_MS);
    // A message that was queued follows at once.
    else if (lastWords.current !== undefined) finish();
  }, [isTurnActive, sayAnswer]);
  useEffect(() => () => clearTimeout(lastWords.current), []);

  const known = useRef(permissions);
  useEffect(() => {
    const newest = [...permissions].findLast(([key]) => !known.current.has(key))?.[1];
    known.current = permissions;
    if (newest) sayRequest(newest.request);
  }, [permissions, sayRequest]);
}

interface EndedTurn {
  serverId: string;
  agentId: string;
  /** The message that began the next turn may be there already, and does not count. */
  isNextTurnActive: boolean;
}

/** What was said last in the turn, by whomever; an error ends a turn in place of an answer. */
function findLastSaid({ serverId, agentId, isNextTurnActive }: EndedTurn): StreamItem | undefined {
  const session = sessionStore.getState().sessions.get(serverId);
  const items = [session?.agentStreamTail.get(agentId), session?.agentStreamHead.get(agentId)];
  const said = items.flatMap((part = []) =>
    part.filter(
      (item) =>
        item.kind === "assistant_message" ||
        item.kind === "user_message" ||
        (item.kind === "notification" && item.level === "error"),
    ),
  );
  const last = said.at(-1);
  return isNextTurnActive && last?.kind === "user_message" ? said.at(-2) : last;
}

const shorten = (text: string) => (text.length > MOST_SPOKEN ? `${text.slice(0, MOST_SPOKEN)}…` : text);

function describeRequest({ kind, input, title, name, description }: AgentPermissionRequest, t: TFunction): string {
  const [question] = (kind === "question" && parseQuestionFormQuestions(input)) || [];
  if (question) return question.question;
  if (kind === "plan") return `${t("agentStream.permission.plan")}. ${t("agentStream.permission.question")}`;
  return [title || name || t("agentStream.permission.required"), description].filter(Boolean).join(". ");
}
