import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useVoiceTelemetry } from "@/host-runtime/voice/use-voice";
import type { VoicePhase } from "@/host-runtime/voice/voice-runtime";
import { Mic, MicOff } from "@/ui/icons";
import { VolumeMeter } from "@/ui/volume-meter";
import { StopGlyph } from "../keyboard/composer-cancel-button";
import { SpeechOverlay, SpeechOverlayButton } from "./speech-overlay";

interface Props {
  phase: VoicePhase;
  isMuted: boolean;
  /** Nothing can be pressed until it is done. */
  isSwitching: boolean;
  onToggleMute: () => void;
  onStop: () => void;
}

/** The spoken conversation with an agent, in the place of its text field. */
export function RealtimeVoiceOverlay({ phase, isMuted, isSwitching, onToggleMute, onStop }: Props) {
  const { t } = useTranslation();
  return (
    <SpeechOverlay tone="plain">
      <View style={styles.meter}>
        <MicrophoneMeter isMuted={isMuted} />
        <Text role="status" style={styles.phase}>
          {phase !== "disabled" && t(`realtimeVoice.phases.${isMuted && phase === "listening" ? "muted" : phase}`)}
        </Text>
      </View>
      <SpeechOverlayButton
        icon={isMuted ? MicOff : Mic}
        label={isMuted ? t("realtimeVoice.actions.unmute") : t("realtimeVoice.actions.mute")}
        tone={isMuted ? "danger" : "plain"}
        disabled={isSwitching}
        onPress={onToggleMute}
      />
      <SpeechOverlayButton
        icon={StopGlyph}
        label={t("realtimeVoice.actions.stop")}
        tone="danger"
        disabled={isSwitching}
        busy={isSwitching}
        onPress={onStop}
      />
    </SpeechOverlay>
  );
}

function MicrophoneMeter({ isMuted }: Pick<Props, "isMuted">) {
  const { volume, isSpeaking } = useVoiceTelemetry();
  return <VolumeMeter volume={volume} isSpeaking={isSpeaking} isMuted={isMuted} />;
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  meter: { flex: 1, flexDirection: "row", alignItems: "center", justifyContent: "center", gap: spacing[3] },
  phase: { color: colors.foregroundMuted, ...text.body },
}));
