/*
 * Draws the button that interrupts the agent, and its glyph. It is disabled without a connection
 * and while a cancellation runs, so a stop under way cannot be asked for again; the label and the
 * busy state then show that it is being carried out.
 */
import { useTranslation } from "react-i18next";
import { unlessSecondPress } from "@/ui/controls/unless-second-press";
import { Square } from "@/ui/icons";
import { useShortcutKeys } from "@/ui/shortcuts/use-shortcut-keys";
import { RoundButton } from "../message-input/round-button";

interface Props {
  isConnected: boolean;
  isCancelling: boolean;
  onPress: () => void;
}

/** Stops the agent. */
export function ComposerCancelButton({ isConnected, isCancelling, onPress }: Props) {
  const { t } = useTranslation();
  return (
    <RoundButton
      tone="danger"
      icon={StopGlyph}
      label={isCancelling ? t("composer.cancel.cancelingAgent") : t("composer.cancel.stopAgent")}
      hint={t("composer.cancel.interrupt")}
      shortcut={useShortcutKeys("agent-interrupt")}
      busy={isCancelling}
      disabled={!isConnected || isCancelling}
      // It stands where the message was sent, and some click twice for that.
      onPress={unlessSecondPress(onPress)}
    />
  );
}

export function StopGlyph({ size, color }: { size: number; color: string }) {
  // Three quarters of the size asked for, so 20 gives a square of 15, filled in its outline's
  // colour.
  return <Square size={size * 0.75} color={color} fill={color} />;
}
