import type { TFunction } from "i18next";
import type { SendBehavior } from "./message-submission";

/** An agent that waits for a permission never comes to its queue: what is said to it has to reach it at once. */
export function resolveActiveSendBehavior(setting: SendBehavior, hasPendingPermission: boolean): SendBehavior {
  return setting === "queue" && hasPendingPermission ? "interrupt" : setting;
}

interface SendActions {
  defaultSendBehavior: SendBehavior;
  isAgentRunning: boolean;
  /** Where there is no queue, everything is sent. */
  onQueue?: unknown;
  handleSendMessage: () => void;
  handleQueueMessage: () => void;
}

function defaultActionQueues({
  defaultSendBehavior,
  isAgentRunning,
  onQueue,
}: Omit<SendActions, `handle${string}`>): boolean {
  return defaultSendBehavior === "queue" && isAgentRunning && onQueue !== undefined;
}

/** What the send button and Enter do. */
export function runDefaultSendAction(actions: SendActions): void {
  if (defaultActionQueues(actions)) actions.handleQueueMessage();
  else actions.handleSendMessage();
}

/** The other one of the two. */
export function runAlternateSendAction(actions: SendActions): void {
  if (defaultActionQueues(actions)) actions.handleSendMessage();
  else actions.handleQueueMessage();
}

type PrimaryActionKind = "send" | "active" | "none";

/** What stands at the end of the row of buttons: sending, stopping the agent, or nothing. */
export function resolvePrimaryActionKind(input: {
  hasSendableContent: boolean;
  allowEmptySubmit: boolean;
  isAgentRunning: boolean;
  isLoading: boolean;
}): PrimaryActionKind {
  if (input.hasSendableContent || input.allowEmptySubmit) return "send";
  if (input.isAgentRunning) return "active";
  return input.isLoading ? "send" : "none";
}

export interface SendButtonState {
  /** The button can be pressed while it shows that something is under way. */
  canPressLoadingButton: boolean;
  isSendButtonDisabled: boolean;
  defaultActionQueues: boolean;
}

export function computeSendButtonState(input: {
  disabled: boolean;
  isSubmitDisabled: boolean;
  isSubmitLoading: boolean;
  onSubmitLoadingPress?: unknown;
  defaultSendBehavior: SendBehavior;
  isAgentRunning: boolean;
  onQueue?: unknown;
}): SendButtonState {
  const { disabled, isSubmitDisabled, isSubmitLoading, onSubmitLoadingPress } = input;
  const canPressLoadingButton = isSubmitLoading && onSubmitLoadingPress !== undefined;
  return {
    canPressLoadingButton,
    isSendButtonDisabled: disabled || (!canPressLoadingButton && (isSubmitDisabled || isSubmitLoading)),
    defaultActionQueues: defaultActionQueues(input),
  };
}

/** Says what a press does to the agent as well. A caller's own name for what it does goes first. */
export function resolveSubmitAccessibilityLabel(input: {
  submitButtonAccessibilityLabel?: string | undefined;
  canPressLoadingButton: boolean;
  defaultActionQueues: boolean;
  defaultSendBehavior: SendBehavior;
  isAgentRunning: boolean;
  t: TFunction;
}): string {
  const { t } = input;
  if (input.canPressLoadingButton) return t("composer.input.interruptAgent");
  if (input.submitButtonAccessibilityLabel) return input.submitButtonAccessibilityLabel;
  if (input.defaultActionQueues) return t("composer.input.queueMessage");
  if (!input.isAgentRunning) return t("composer.input.sendMessage");
  return input.defaultSendBehavior === "steer"
    ? t("composer.input.sendAndSteer")
    : t("composer.input.sendAndInterrupt");
}

export function resolveSendTooltipLabel(input: {
  submitButtonAccessibilityLabel?: string | undefined;
  canPressLoadingButton?: boolean;
  defaultActionQueues: boolean;
  t: TFunction;
}): string {
  if (input.canPressLoadingButton) return input.t("composer.input.interruptAgent");
  if (input.submitButtonAccessibilityLabel) return input.submitButtonAccessibilityLabel;
  return input.defaultActionQueues ? input.t("composer.input.queue") : input.t("composer.input.send");
}
