import type { TFunction } from "i18next";
import { useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { announce } from "@/device/announce";
import type { AgentPermissionRequest } from "@/protocol/agent-permissions";
import { sessionStore } from "@/session/session-store";
import type { PendingPermissionEntry } from "@/session/session-state";
import { useRetainedPanelActive } from "@/ui/retained-panel";
import { useStableEvent } from "@/ui/use-stable-event";
import { parseQuestionFormQuestions } from "../questions/question-form";

/** In characters. What is longer is cut off when it is read out. */
const MOST_SPOKEN = 600;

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
    const text = findLastAnswer(serverId, agentId);
    if (isSeen && text) announce(t("agentStream.spoken.answered", { text: shorten(text) }));
  });
  const sayRequest = useStableEvent((request: AgentPermissionRequest) => {
    if (isSeen) announce(t("agentStream.spoken.asks", { text: shorten(describeRequest(request, t)) }));
  });

  const wasActive = useRef(isTurnActive);
  useEffect(() => {
    if (wasActive.current && !isTurnActive) sayAnswer();
    wasActive.current = isTurnActive;
  }, [isTurnActive, sayAnswer]);

  const known = useRef(permissions);
  useEffect(() => {
    const newest = [...permissions].findLast(([key]) => !known.current.has(key))?.[1];
    known.current = permissions;
    if (newest) sayRequest(newest.request);
  }, [permissions, sayRequest]);
}

function findLastAnswer(serverId: string, agentId: string): string {
  const session = sessionStore.getState().sessions.get(serverId);
  for (const items of [session?.agentStreamHead.get(agentId), session?.agentStreamTail.get(agentId)]) {
    const last = items?.findLast(({ kind }) => kind === "assistant_message" || kind === "user_message");
    if (last) return last.kind === "assistant_message" ? last.text : "";
  }
  return "";
}

const shorten = (text: string) => (text.length > MOST_SPOKEN ? `${text.slice(0, MOST_SPOKEN)}…` : text);

function describeRequest({ kind, input, title, name, description }: AgentPermissionRequest, t: TFunction): string {
  const [question] = (kind === "question" && parseQuestionFormQuestions(input)) || [];
  if (question) return question.question;
  if (kind === "plan") return `${t("agentStream.permission.plan")}. ${t("agentStream.permission.question")}`;
  return [title || name || t("agentStream.permission.required"), description].filter(Boolean).join(". ");
}
