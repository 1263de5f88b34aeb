import { toErrorMessage } from "@/base/error-message";
import { i18n } from "@/i18n/i18n";
import type { ComposerAttachment } from "@/session/composer-attachment";

interface Message {
  text: string;
  attachments: readonly ComposerAttachment[];
}

export interface AgentInputSubmission {
  message: string;
  attachments: readonly ComposerAttachment[];
  /** There is something to send that is neither text nor an attachment. */
  hasExternalContent: boolean;
  allowEmptySubmit: boolean;
  /** Sends it now, though the agent is at work. */
  forceSend?: boolean | undefined;
  /** "clear" empties the input at once and fills it again when sending fails; the other one leaves it alone. */
  submitBehavior: "clear" | "preserve-and-lock";
  isAgentRunning: boolean;
  /** There is a way to send. */
  canSubmit: boolean;
  queueMessage: (message: Message) => void;
  /** Fails when the message did not arrive. */
  submitMessage: (message: Message) => Promise<unknown>;
  clearDraft: (lifecycle: "sent") => void;
  setUserInput: (text: string) => void;
  setAttachments: (attachments: readonly ComposerAttachment[]) => void;
  setSendError: (error: string | null) => void;
  setIsProcessing: (isProcessing: boolean) => void;
  /** Called before anything else happens about a failure. */
  onSubmitError?: ((error: unknown) => void) | undefined;
  /** For a failure that says nothing itself. */
  failedToSendMessage?: string | undefined;
}

/** "noop": there was nothing to send, or no way to. */
type SubmitResult = "noop" | "queued" | "submitted" | "failed";

/** Decides what becomes of a message: it is sent, waits for its agent, or stays where it is. */
export async function submitAgentInput(input: AgentInputSubmission): Promise<SubmitResult> {
  const { attachments, setUserInput, setAttachments, setSendError, setIsProcessing } = input;
  const text = input.message.trim();
  const clears = input.submitBehavior === "clear";
  const isEmpty = !text && attachments.length === 0 && !input.hasExternalContent;
  if ((isEmpty && !input.allowEmptySubmit) || !input.canSubmit) return "noop";

  const fill = (next: Message) => {
    if (!clears) return;
    setUserInput(next.text);
    setAttachments(next.attachments);
  };
  if (input.isAgentRunning && !input.forceSend) {
    input.queueMessage({ text, attachments });
    fill({ text: "", attachments: [] });
    return "queued";
  }
  fill({ text: "", attachments: [] });
  setSendError(null);
  setIsProcessing(true);
  try {
    await input.submitMessage({ text, attachments });
  } catch (error) {
    input.onSubmitError?.(error);
    fill({ text, attachments });
    const fallback = input.failedToSendMessage ?? i18n.t("composer.errors.failedToSend");
    setSendError(error instanceof Error ? toErrorMessage(error) : fallback);
    setIsProcessing(false);
    return "failed";
  }
  input.clearDraft("sent");
  setIsProcessing(false);
  return "submitted";
}
