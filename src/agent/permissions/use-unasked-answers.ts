import { useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import type { AgentPermissionResponse } from "@/protocol/agent-permissions";
import type { PendingPermissionEntry } from "@/session/session-state";
import { useSessionStore } from "@/session/use-session-store";
import { useToast } from "@/ui/overlays/toast";
import { useStableEvent } from "@/ui/use-stable-event";
import { getFilledFormsStore } from "./filled-forms-store";
import { returnTypedAnswer } from "./return-typed-answer";

/** In milliseconds: a host first tells that a question is gone, and then how it was answered. */
const REASON_DELAY_MS = 300;

interface Options {
  serverId: string;
  agentId: string;
  /** What the agent waits for. */
  permissions: ReadonlyMap<string, PendingPermissionEntry>;
}

/**
 * While a person still fills in a form, its question can go: it is answered on another device, or the agent is stopped.
 * Then their words are in the message field.
 */
export function useUnaskedAnswers({ serverId, agentId, permissions }: Options): void {
  const { t } = useTranslation();
  const toast = useToast();
  const client = useSessionStore(({ sessions }) => sessions.get(serverId)?.client);
  // What the device remembers of the agent may be older than the question.
  const isUpToDate = useSessionStore(({ sessions }) => {
    const session = sessions.get(serverId);
    return session?.hasHydratedAgents === true && session.agents.has(agentId);
  });
  const left = useStore(getFilledFormsStore(), ({ forms, settling, isRead }) => {
    const isLeft = (key: string) => key.startsWith(`${agentId}:`) && !permissions.has(key) && !settling.has(key);
    return isRead && isUpToDate ? Object.keys(forms).find(isLeft) : undefined;
  });

  const answered = useRef<{ key: string; resolution: AgentPermissionResponse }>(undefined);
  useEffect(
    () =>
      client?.on("agent_permission_resolved", ({ payload: { requestId, resolution, ...payload } }) => {
        if (payload.agentId === agentId) answered.current = { key: `${agentId}:${requestId}`, resolution };
      }),
    [client, agentId],
  );
  const settle = useStableEvent(async (key: string) => {
    const decided = answered.current?.key === key ? answered.current.resolution : undefined;
    const isReturned = await returnTypedAnswer({ serverId, agentId, key, decided });
    if (isReturned && decided) toast.show(t("agentStream.permission.answeredElsewhere"));
  });
  useEffect(() => {
    if (left === undefined) return undefined;
    const timer = setTimeout(() => void settle(left), REASON_DELAY_MS);
    return () => clearTimeout(timer);
  }, [left, settle]);
}
