import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import type { SubmittedMessage } from "@/composer/composer-props";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { isActiveCreateFlowForDraft } from "@/session/create-flow/create-flow-store";
import { describeFirstMessage } from "@/session/create-flow/draft-creation";
import { useCreateFlowStore } from "@/session/create-flow/use-create-flow-store";
import { workspaceDraftSubmissions } from "@/session/create-flow/draft-submission-store";
import { useWorkspaceDraftSubmissionStore } from "@/session/create-flow/use-draft-submission-store";
import { useStableEvent } from "@/ui/use-stable-event";
import { buildWorkspaceDraftAgentConfig, validateDraftSubmission, type DraftAgentChoice } from "./agent-config";
import { continuePendingSubmission, createDraftAgent } from "./create-draft-agent";
import { submitDraftCreateRequest } from "./request-draft-agent";

interface Options {
  serverId: string;
  workspaceId: string;
  draftId: string;
  /** What the agent will run on. */
  choice: DraftAgentChoice;
  cwd: string;
  /** Called with the first message, once it is on its way. */
  onSubmitted: () => void;
}

/** What a draft's tab shows of its agent while that is made. The making itself does not need the tab. */
export function useDraftAgentCreateFlow({ serverId, workspaceId, draftId, choice, cwd, onSubmitted }: Options) {
  const { t } = useTranslation();
  const flow = useCreateFlowStore(({ pendingByDraftId }) => pendingByDraftId.get(draftId));
  const isConnected = useHostRuntimeIsConnected(serverId);
  const isSubmitting = isActiveCreateFlowForDraft({ draftId, serverId, pending: flow });
  const [sentAtHere, setSentAtHere] = useState<number>();

  const isPending = useWorkspaceDraftSubmissionStore(({ pendingByDraftId }) => pendingByDraftId.has(draftId));
  useEffect(() => {
    if (isPending) void continuePendingSubmission({ serverId, workspaceId, draftId });
  }, [isPending, serverId, workspaceId, draftId]);

  const handleCreateFromInput = useStableEvent(async (message: SubmittedMessage): Promise<void> => {
    const { text, attachments, takeBack } = message;
    if (isSubmitting) throw new Error(t("composer.errors.alreadyLoading"));
    const hasAttachments = attachments.length > 0;
    const reason = validateDraftSubmission({ text, hasAttachments, choice, cwd, isConnected });
    if (reason) throw new Error(reason);
    // As they are now: the form may change while the agent is made.
    const config = buildWorkspaceDraftAgentConfig(choice, cwd);
    const sentAt = Date.now();
    const place = { serverId, workspaceId, draftId };
    // A second try goes on with the creation that another screen has begun.
    const isOfLaunch = workspaceDraftSubmissions.getState().creationByDraftId.has(draftId);
    const kind = isOfLaunch ? ("workspace" as const) : ("agent" as const);
    const creation = { ...place, kind, text, attachments: [...attachments], sentAt };
    setSentAtHere(sentAt);
    onSubmitted();
    await createDraftAgent(creation, () => submitDraftCreateRequest(creation, config), takeBack);
  });

  return {
    isSubmitting,
    /** While its agent is made. */
    firstMessage: isSubmitting && flow ? describeFirstMessage(flow) : null,
    /** Why there is no agent. Of what was sent from this tab, the composer says so itself. */
    errorMessage: flow?.lifecycle === "abandoned" && flow.timestamp !== sentAtHere ? flow.errorMessage : undefined,
    handleCreateFromInput,
  };
}
