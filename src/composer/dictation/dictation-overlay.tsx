/*
 * Shows a running, processing or failed dictation across a speech overlay, with cancel on one side
 * and the next steps on the other. What it shows comes from the shared store, and presses go to
 * the caller, whose changes to that store bring the next look. An idle dictation has no look of
 * its own and would appear as a recording, so the caller decides when to show this.
 */
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useStore } from "zustand";
import type { StoreApi } from "zustand/vanilla";
import { ActivityIndicator } from "@/ui/controls/activity-indicator";
import { ArrowUp, Pencil, RotateCw, X } from "@/ui/icons";
import { SpeechOverlay, SpeechOverlayButton } from "../voice/speech-overlay";
import type { DictationState } from "./dictation";
import { RecordingDuration, RecordingMeter } from "./recording-meter";

interface Props {
  state: StoreApi<DictationState>;
  /** Discards the recording. */
  onCancel: () => void;
  /** Puts the text into the message. */
  onAccept: () => void;
  /**
   * Offered beside `onAccept` while recording. Both vanish once `isProcessing` is true, so a
   * confirmed dictation can't be confirmed again from here.
   */
  onAcceptAndSend: () => void;
  onRetry: () => void;
}

/** A dictation that goes on, is on its way or has failed. */
export function DictationOverlay({ state, onCancel, onAccept, onAcceptAndSend, onRetry }: Props) {
  const { t } = useTranslation();
  const isProcessing = useStore(state, (dictation) => dictation.isProcessing);
  const hasFailed = useStore(state, ({ status }) => status === "failed");
  // An error can be in the store without a failure, for example when a stream could not be
  // restarted after a reconnect while recording goes on. Such an error is left out here.
  const error = useStore(state, (dictation) => (dictation.status === "failed" ? dictation.error : null));
  // A failure keeps `duration` in the store, so the failed look can still tell how long the kept
  // recording is. Cancel is disabled while the text is on its way and comes back after a failure,
  // so `onCancel` has to deal with a failed dictation too.
  return (
    <SpeechOverlay tone="accent">
      <SpeechOverlayButton
        icon={X}
        label={t("message.dictation.cancel")}
        tone="dark"
        disabled={isProcessing && !hasFailed}
        onPress={onCancel}
      />
      <View style={[styles.middle, hasFailed && styles.failed]}>
        {hasFailed ? (
          <>
            <RecordingDuration state={state} size="large" />
            <Text role="alert" numberOfLines={2} style={styles.error}>
              {error ? t("message.dictation.failed", { error }) : t("message.dictation.failedRetry")}
            </Text>
          </>
        ) : (
          <>
            <RecordingMeter state={state} size="large" />
            <Text role="status" style={styles.spoken}>
              {isProcessing ? t("message.dictation.transcribing") : t("message.dictation.recording")}
            </Text>
          </>
        )}
      </View>
      {isProcessing ? (
        <View style={styles.spinner}>
          <ActivityIndicator aria-hidden uniProps={({ colors }) => ({ color: colors.accentForeground })} />
        </View>
      ) : hasFailed ? (
        <SpeechOverlayButton icon={RotateCw} label={t("message.dictation.retry")} tone="strong" onPress={onRetry} />
      ) : (
        <>
          <SpeechOverlayButton icon={Pencil} label={t("message.dictation.insert")} tone="light" onPress={onAccept} />
          <SpeechOverlayButton
            icon={ArrowUp}
            label={t("message.dictation.insertAndSend")}
            tone="strong"
            onPress={onAcceptAndSend}
          />
        </>
      )}
    </SpeechOverlay>
  );
}

/**
 * `middle` takes the free width and so pushes the buttons to the edges. `failed` comes after it in
 * the style array and turns the row into a column, with the duration above the message.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  middle: { flex: 1, flexDirection: "row", alignItems: "center", justifyContent: "center", gap: spacing[3] },
  // The message needs the width.
  failed: { flexDirection: "column", gap: 0 },
  error: { ...text.caption, textAlign: "center", color: colors.accentForeground },
  // For screen readers: all others see it.
  spoken: { position: "absolute", width: 1, height: 1, overflow: "hidden", opacity: 0 },
  spinner: { width: 44, height: 44, alignItems: "center", justifyContent: "center" },
}));
