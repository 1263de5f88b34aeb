/*
 * Takes an agent back to a message and keeps the composer's field and the conversation in step
 * with that. The text is put into the field first, then the host is asked, and unless only files
 * went back the timeline is fetched again and the restore completed. A failure is shown as a toast
 * and also reaches the caller of `rewindAgent`.
 */
import { useMutation } from "@tanstack/react-query";
import { useRef } from "react";
import { useTranslation } from "react-i18next";
import { toErrorMessage } from "@/base/error-message";
import { DaemonConnectionError, RequestNotSentError } from "@/client/errors";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { i18n } from "@/i18n/i18n";
import type { AgentRewindMode } from "@/protocol/agent-messages";
import { requireClient } from "@/session/require-client";
import { sessionStore } from "@/session/session-store";
import { planTimelineTailFetch } from "@/session/timeline/timeline-fetch-plans";
import { useToast } from "@/ui/overlays/toast";
import { shouldRestoreComposerForRewindMode, useRewindComposerRestore } from "./rewind-composer-restore";

export interface RewindVariables {
  mode: AgentRewindMode;
  rewoundText: string;
}

interface RewindTarget {
  serverId: string;
  agentId: string;
  /** The daemon's id of the message. */
  messageId: string | undefined;
}

async function rewind({ serverId, agentId, messageId }: RewindTarget, mode: AgentRewindMode): Promise<void> {
  // Before the agent goes back: after that nothing may fail for want of an id.
  if (!agentId || !messageId) throw new Error(i18n.t("common.errors.daemonClientUnavailable"));
  await requireClient(serverId).rewindAgent(agentId, messageId, mode);
}

/** Shows the conversation as it is after that. */
async function refresh({ serverId, agentId }: RewindTarget): Promise<void> {
  // The session or its cursor may be missing, and then the tail plan is used as it is. Otherwise
  // the end of the known range is sent along, overriding a cursor from the plan.
  const range = sessionStore.getState().sessions.get(serverId)?.agentTimelineCursor.get(agentId);
  await getHostRuntimeStore().fetchAgentTimeline(serverId, agentId, {
    ...planTimelineTailFetch(),
    ...(range && { cursor: { epoch: range.epoch, seq: range.endSeq } }),
  });
}

export function useRewindAgentMutation(target: RewindTarget) {
  const { t } = useTranslation();
  const toast = useToast();
  const restore = useRewindComposerRestore();
  // A ref changes at once, whereas `isPending` changes with the next render, so two quick presses
  // could both find it false.
  const isRunning = useRef(false);
  const { isPending, mutateAsync } = useMutation({
    mutationFn: async ({ mode, rewoundText }: RewindVariables) => {
      const isTakenBack = shouldRestoreComposerForRewindMode(mode);
      // At once: the line or the page may be gone before the host has answered, and the message with them.
      const takeOut = isTakenBack ? restore?.prepareRewind(rewoundText) : null;
      try {
        await rewind(target, mode);
      } catch (error) {
        // When the connection is lost after sending, nobody knows whether the agent went back, so
        // the text stays in the field rather than being lost. A request that was never sent is no
        // such case, and the text is taken out as after a refusal.
        const isInDoubt = error instanceof DaemonConnectionError && !(error instanceof RequestNotSentError);
        if (!isInDoubt) takeOut?.();
        throw error;
      }
      if (!isTakenBack) return;
      // Outside the `try` on purpose: the agent has gone back by now, so a failed fetch must not
      // take the text out.
      await refresh(target);
      restore?.completeRewind(takeOut ? null : rewoundText);
    },
    onError: (error: unknown) =>
      toast.error(error instanceof Error ? toErrorMessage(error) : t("rewind.errors.failed")),
    // Runs after success and failure alike; without it one failed rewind would block all later
    // ones.
    onSettled: () => {
      isRunning.current = false;
    },
  });
  return {
    isPending,
    /** While one runs, another does nothing. */
    rewindAgent: async (variables: RewindVariables) => {
      if (isRunning.current) return;
      isRunning.current = true;
      await mutateAsync(variables);
    },
  };
}
