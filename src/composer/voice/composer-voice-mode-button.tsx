import { useTranslation } from "react-i18next";
import { AudioLines } from "@/ui/icons";
import { useShortcutKeys } from "@/ui/shortcuts/use-shortcut-keys";
import { RoundButton } from "../message-input/round-button";

interface Props {
  isSwitching: boolean;
  disabled: boolean;
  onPress: () => void;
}

/** Begins to talk with the agent. */
export function ComposerVoiceModeButton({ isSwitching, disabled, onPress }: Props) {
  const { t } = useTranslation();
  return (
    <RoundButton
      icon={AudioLines}
      label={t("composer.voice.enableVoiceMode")}
      hint={t("composer.voice.voiceMode")}
      shortcut={useShortcutKeys("voice-toggle")}
      busy={isSwitching}
      disabled={disabled || isSwitching}
      onPress={onPress}
    />
  );
}
