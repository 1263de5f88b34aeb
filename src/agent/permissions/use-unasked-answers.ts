import { useEffect, useRef } from "react";
import { useStore } from "zustand";
import type { AgentPermissionResponse } from "@/protocol/agent-permissions";
import type { PendingPermissionEntry } from "@/session/session-state";
import { useSessionStore } from "@/session/use-session-store";
import { useStableEvent } from "@/ui/use-stable-event";
import { isOvertaken } from "./answers-in-doubt";
import { getFilledFormsStore } from "./filled-forms-store";
import { returnTypedAnswer } from "./return-typed-answer";
import { useDecisionNotice } from "./use-decision-notice";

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
 * Then their words are in the message field. They also hear when an answer counts that the host had left without a word,
 * and not the one that they have given since.
 */
export function useUnaskedAnswers({ serverId, agentId, permissions }: Options): void {
  const tellDecision = useStableEvent(useDecisionNotice());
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
        if (payload.agentId !== agentId) return;
        const key = `${agentId}:${requestId}`;
        answered.current = { key, resolution };
        const isAnswering = getFilledFormsStore().getState().settling.has(key);
        if (!isAnswering && isOvertaken(key, resolution)) tellDecision(key, resolution);
      }),
    [client, agentId, tellDecision],
  );
  const settle = useStableEvent(async (key: string) => {
    const decided = answered.current?.key === key ? answered.current.resolution : undefined;
    const isReturned = await returnTypedAnswer({ serverId, agentId, key, decided });
    if (isReturned && decided) tellDecision(key, decided);
  });
  useEffect(() => {
    if (left === undefined) return undefined;
    const timer = setTimeout(() => void settle(left), REASON_DELAY_MS);
    return () => clearTimeout(timer);
  }, [left, settle]);
}
