import { useQueryClient } from "@tanstack/react-query";
import { useState, type RefObject } from "react";
import { useTranslation } from "react-i18next";
import { toErrorMessage } from "@/base/error-message";
import { HostAwayError } from "@/client/errors";
import { isNative } from "@/device/platform";
import { drainQueuedAgentMessage } from "@/host-runtime/session/queue-drain";
import type { AgentCommand } from "@/protocol/provider-messages";
import { agentCommandsQueryKey } from "@/replica/server-data/query-keys";
import { userAttachmentsOnly } from "@/session/composer-attachment";
import { getDraftStore } from "@/session/drafts/draft-store";
import { describeEmptiedDraft } from "@/session/drafts/text-moves";
import {
  createMessageQueue,
  editQueuedComposerMessage,
  queueComposerMessage,
  sendQueuedComposerMessageNow,
} from "@/session/queued-messages";
import type { SentMessage } from "@/session/sending/sent-message";
import { listReturned, type SentMessageIds } from "@/session/sending/settle-message";
import { selectAgentTurnPresentation } from "@/session/session-selectors";
import { sessionStore } from "@/session/session-store";
import { republishWorkspaceAttachments } from "@/session/workspace-attachments/republish";
import { buildDraftStoreKey } from "@/session/workspace-tabs/draft-keys";
import { hasLostFocus } from "@/ui/keyboard/lost-focus";
import type { TextSelection } from "@/ui/text-input/editing-text-input-props";
import { useToast } from "@/ui/overlays/toast";
import { useStableEvent } from "@/ui/use-stable-event";
import type { WorkspaceAttachmentBinding } from "../attachments/use-workspace-attachment-binding";
import type { ClientSlashCommand, ComposerPluginSlashCommand } from "../autocomplete/slash-commands";
import { normalizeDraftCommandConfig } from "../autocomplete/use-agent-autocomplete";
import type { ComposerMessage, ComposerProps } from "../composer-props";
import type { MessageInputHandle } from "../message-input/message-input-handle";
import type { MessageSubmission } from "../message-input/message-submission";
import { resolveClientSlashCommand } from "./resolve-client-slash-command";
import { resolvePluginClientSlashCommand } from "./resolve-plugin-slash-command";
import { retainImages } from "./retain-images";
import { useAgentSender } from "./use-agent-sender";
import { useSendFailure } from "./use-send-failure";

interface OutgoingMessage
  extends ComposerMessage, Partial<Pick<SentMessage, "clientMessageId" | "emptied" | "queuedId">> {
  takeBack: (message: SentMessageIds) => unknown;
}

interface Options extends ComposerProps {
  input: RefObject<MessageInputHandle | null>;
  /** What other parts of the workspace have put beside the person's own attachments. */
  workspace: WorkspaceAttachmentBinding;
  pluginCommands: readonly ComposerPluginSlashCommand[];
}

/** The ways of a message out of its composer: to the agent, into its queue, and back when it did not arrive. */
export function useMessageSubmission(options: Options) {
  const { serverId, agentId, cwd, input, workspace, attachments, onChangeAttachments, onSubmitMessage } = options;
  /** The field is empty as soon as a message leaves it. Otherwise its owner keeps the text until an agent has it. */
  const clears = options.submitBehavior !== "preserve-and-lock";
  const { t } = useTranslation();
  const toast = useToast();
  const queryClient = useQueryClient();
  const [isProcessing, setProcessing] = useState(false);
  const draftControls = options.draftAgentControls;
  const { sendError, beginSending, setSendError } = useSendFailure({
    serverId,
    agentId,
    model: draftControls && `${draftControls.selectedProvider}/${draftControls.selectedModel}`,
  });
  const [wasHostAway, setHostAway] = useState(false);
  const sendToAgent = useAgentSender({ serverId, agentId });

  const setUserInput = useStableEvent((text: string, selection?: TextSelection) => {
    if (input.current) input.current.replaceText(text, selection);
    else options.onChangeText(text);
  });
  const fill = useStableEvent((message: ComposerMessage) => {
    setUserInput(message.text);
    onChangeAttachments(userAttachmentsOnly(message.attachments));
  });

  const send = useStableEvent(async (message: OutgoingMessage): Promise<void> => {
    const failThis = beginSending(message.text);
    options.onMessageSent?.();
    if (onSubmitMessage) {
      const takeBack = async (clientMessageId: string) => message.takeBack({ clientMessageId });
      await onSubmitMessage({ text: message.text, attachments: message.attachments, cwd, takeBack });
      return;
    }
    try {
      await sendToAgent(message);
    } catch (error) {
      failThis();
      const isHostAway = error instanceof HostAwayError;
      setHostAway(isHostAway);
      // The notice above the composer was there before the press, and so is no answer to it.
      if (isHostAway) toast.error(error.message);
      throw error;
    }
    options.onAttentionPromptSend?.();
  });

  const runClientCommand = useStableEvent(async (command: ClientSlashCommand): Promise<void> => {
    const { onClientSlashCommand: run } = options;
    if (!run) return;
    if (options.blurOnSubmit) input.current?.blur();
    fill({ text: "", attachments: [] });
    options.clearDraft("sent");
    workspace.resetSuppression();
    setSendError(null);
    setProcessing(true);
    try {
      await run(command);
    } catch (error) {
      setHostAway(false);
      setSendError(toErrorMessage(error));
    }
    setProcessing(false);
  });

  const isStillEmpty = useStableEvent(
    () => input.current !== null && !input.current.getText() && attachments.length === 0,
  );

  const findPluginCommand = (text: string, hasAttachments: boolean) => {
    const draftConfig = normalizeDraftCommandConfig(options.commandDraftConfig);
    const queryKey = agentCommandsQueryKey({ serverId, agentId, draftConfig });
    return resolvePluginClientSlashCommand({
      text,
      hasAttachments,
      plugins: options.pluginCommands,
      provider: queryClient.getQueryData<AgentCommand[]>(queryKey),
      hasClientCommands: !draftConfig && options.onClientSlashCommand !== undefined,
    });
  };

  /** The field is emptied at once. What was typed comes back when the command fails. */
  const runPluginCommand = useStableEvent(async (run: () => Promise<void>, text: string): Promise<void> => {
    if (options.blurOnSubmit) input.current?.blur();
    options.clearDraft("sent");
    fill({ text: "", attachments: [] });
    workspace.resetSuppression();
    setSendError(null);
    try {
      await run();
    } catch (error) {
      console.error("[Composer] Failed to run plugin client slash command:", error);
      toast.error(toErrorMessage(error));
      if (!input.current || isStillEmpty()) await options.onReturnUnsent({ text, attachments: [] });
    }
  });

  /** Answers true when the message was a command for the app, and no agent has to hear of it. */
  const takeClientCommand = useStableEvent((text: string): boolean => {
    const hasAttachments = workspace.buildOutgoingAttachments(attachments).length > 0;
    const command = options.onClientSlashCommand && resolveClientSlashCommand({ text, hasAttachments });
    if (command) void runClientCommand(command);
    const found = command ? undefined : findPluginCommand(text, hasAttachments);
    if (found) void runPluginCommand(() => found.command.run(found.args), text);
    return command !== undefined || found !== undefined;
  });

  /** For a message that has just left the field. */
  const readEmptied = (): Pick<OutgoingMessage, "emptied"> => {
    const emptied = describeEmptiedDraft(getDraftStore().getState().drafts, buildDraftStoreKey({ serverId, agentId }));
    return emptied ? { emptied } : {};
  };

  const queueMessage = useStableEvent(({ text }: Pick<ComposerMessage, "text">) => {
    if (takeClientCommand(text)) return;
    const outgoing = workspace.buildOutgoingAttachments(attachments);
    fill({ text: "", attachments: [] });
    const queue = createMessageQueue(serverId);
    queueComposerMessage({ agentId, text, attachments: [...outgoing], queue, ...readEmptied() });
    workspace.resetSuppression();
    workspace.takeReviews(outgoing);
    workspace.clearSentAttachments(outgoing);
  });

  const takeBack = useStableEvent(async ({ text, attachments: unsent }: ComposerMessage, sent?: SentMessageIds) => {
    const returned = sent && listReturned(sent);
    await options.onReturnUnsent({ text, attachments: userAttachmentsOnly(unsent) }, returned);
    if (!input.current) toast.error(t("composer.errors.failedToSend"));
    // Who types elsewhere by now, in a dialog or a search, goes on there.
    else if (options.isPaneFocused && (isNative || hasLostFocus())) input.current.focus();
  });

  /** An agent that has just finished is about to hear what waits for it. */
  const isQueueMoving = (): boolean => {
    const session = sessionStore.getState().sessions.get(serverId);
    const waits = (session?.queuedMessages.get(agentId)?.length ?? 0) > 0;
    return waits && !onSubmitMessage && !selectAgentTurnPresentation(session, agentId).isActive;
  };

  /** Sends a message at once, also to an agent that is at work. What does not arrive comes back. */
  const submitAgentInput = useStableEvent(async ({ text }: MessageSubmission): Promise<void> => {
    if (isQueueMoving()) {
      queueMessage({ text });
      return drainQueuedAgentMessage(serverId, agentId);
    }
    if (takeClientCommand(text)) return;
    const outgoing = workspace.buildOutgoingAttachments(attachments);
    if (options.blurOnSubmit) input.current?.blur();
    const release = retainImages(outgoing);
    let isBack = false;
    /** Once: from the way to the agent, or from before that. */
    const takeBackOnce = async (sent?: SentMessageIds): Promise<void> => {
      if (isBack) return;
      isBack = true;
      workspace.returnReviews(outgoing);
      if (clears) await takeBack({ text, attachments: outgoing }, sent);
    };

    if (clears) {
      fill({ text: "", attachments: [] });
      workspace.beginSubmit(outgoing);
    }
    setSendError(null);
    // A message to an agent is in the conversation by now, and the next one can follow.
    setProcessing(onSubmitMessage !== undefined);
    let result: "submitted" | "failed" = "submitted";
    try {
      await send({ text, attachments: outgoing, ...readEmptied(), takeBack: takeBackOnce });
    } catch (error) {
      result = "failed";
      setSendError(error instanceof Error ? toErrorMessage(error) : t("composer.errors.failedToSend"));
    }
    setProcessing(false);
    if (result === "failed") await takeBackOnce();
    // What was typed since stays: the draft ends only when the field is empty.
    else if (!clears || isStillEmpty()) options.clearDraft("sent");
    // Where the caller keeps the draft until the message has arrived, it also ends the workspace's attachments: only
    // the caller knows of a failure.
    if (clears) workspace.completeSubmit({ result, outgoingAttachments: outgoing });
    release();
  });

  const editQueued = useStableEvent(async (messageId: string) => {
    const edited = editQueuedComposerMessage({ agentId, messageId, queue: createMessageQueue(serverId) });
    if (!edited) return;
    const { id, text, attachments: unsent, returned = [] } = edited;
    republishWorkspaceAttachments({ serverId, agentId, attachments: unsent });
    // What was not sent is put in front of what is being typed.
    await options.onReturnUnsent({ text, attachments: userAttachmentsOnly(unsent) }, [...returned, id]);
    input.current?.focus();
  });

  const sendQueuedNow = useStableEvent(async (messageId: string) => {
    setSendError(null);
    const queue = createMessageQueue(serverId);
    const release = retainImages(queue.read(agentId).find(({ id }) => id === messageId)?.attachments ?? []);
    const result = await sendQueuedComposerMessageNow({
      agentId,
      messageId,
      queue,
      submitMessage: send,
      failedToSendMessage: t("composer.errors.failedToSend"),
    });
    release();
    if (result.status === "failed") setSendError(result.errorMessage);
  });

  return {
    isProcessing,
    /** What a person is told of the last message. That a host can't be reached stands above the composer already. */
    sendError: wasHostAway ? null : sendError,
    setUserInput,
    runClientCommand,
    queueMessage,
    submitAgentInput,
    editQueued,
    sendQueuedNow,
  };
}
