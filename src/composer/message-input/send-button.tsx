/*
 * Draws the round button that submits a message. The state worked out by computeSendButtonState
 * comes in as props, is turned into a spoken label and a shorter hint, and goes to RoundButton
 * with the icon, the Enter shortcut and the guarded press.
 */
import { useTranslation } from "react-i18next";
import { unlessSecondPress } from "@/ui/controls/unless-second-press";
import { ArrowUp, CornerDownLeft } from "@/ui/icons";
import type { SendBehavior } from "./message-submission";
import { RoundButton } from "./round-button";
import { resolveSendTooltipLabel, resolveSubmitAccessibilityLabel, type SendButtonState } from "./send-actions";

interface Props extends SendButtonState {
  defaultSendBehavior: SendBehavior;
  isAgentRunning: boolean;
  /**
   * Only shows that something is under way; whether a press is possible is settled by
   * isSendButtonDisabled.
   */
  isLoading: boolean;
  icon: "arrow" | "return";
  /** A word in the icon's place. */
  text: string | undefined;
  /** The owner's own name for what it does. */
  label: string | undefined;
  testID: string | undefined;
  onPress: () => void;
}

/**
 * Kept outside the component, so that every render hands over the same array.
 */
const enter = [["Enter"]];

export function SendButton({ icon, text, label, testID, onPress, isLoading, isSendButtonDisabled, ...state }: Props) {
  const { t } = useTranslation();
  return (
    <RoundButton
      tone="accent"
      icon={icon === "return" ? CornerDownLeft : ArrowUp}
      text={text}
      label={resolveSubmitAccessibilityLabel({ ...state, submitButtonAccessibilityLabel: label, t })}
      hint={resolveSendTooltipLabel({ ...state, submitButtonAccessibilityLabel: label, t })}
      shortcut={enter}
      busy={isLoading}
      disabled={isSendButtonDisabled}
      testID={testID}
      onPress={unlessSecondPress(onPress)}
    />
  );
}
