import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { unlessSecondPress } from "@/ui/controls/unless-second-press";
import { Mic } from "@/ui/icons";
import { useShortcutKeys } from "@/ui/shortcuts/use-shortcut-keys";
import type { Dictation } from "../dictation/dictation";
import { RoundButton } from "../message-input/round-button";

interface Props {
  dictation: Dictation;
  disabled: boolean;
  onPress: () => void;
}

/** Starts a dictation. While the microphone is still opening, another press gives it up. */
export function DictationButton({ dictation, disabled, onPress }: Props) {
  const { t } = useTranslation();
  const isOpening = useStore(dictation.state, ({ status, isRecording }) => status === "recording" && !isRecording);
  return (
    <RoundButton
      icon={Mic}
      label={isOpening ? t("composer.voice.stopDictation") : t("composer.voice.startDictation")}
      hint={t("composer.voice.dictation")}
      shortcut={useShortcutKeys("dictation-toggle")}
      busy={isOpening}
      disabled={disabled}
      onPress={unlessSecondPress(isOpening ? () => void dictation.cancelDictation() : onPress)}
    />
  );
}
