/*
 * Draws a dictation beside its field and holds no state of its own. It reads the shared store,
 * picks one of four looks (microphone, recording, processing, failed) and hands presses to the
 * caller's callbacks. The caller is expected to change the store in answer, which brings the next
 * look. All buttons go through one small component, so the touch area, the disabled look and the
 * spoken label are the same for each.
 */
import type { ComponentType } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useStore } from "zustand";
import type { StoreApi } from "zustand/vanilla";
import { ActivityIndicator } from "@/ui/controls/activity-indicator";
import { ariaState } from "@/ui/controls/aria-state";
import { ArrowUp, Check, Mic, RotateCw, X } from "@/ui/icons";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foreground, ThemedIcon } from "@/ui/themed-icon";
import type { DictationState } from "./dictation";
import { RecordingMeter } from "./recording-meter";

interface Props {
  state: StoreApi<DictationState>;
  /** Recording can't begin. */
  disabled?: boolean;
  onStart: () => void;
  /** Discards the recording. */
  onCancel: () => void;
  onAccept: () => void;
  onAcceptAndSend: () => void;
  onRetry: () => void;
}

/** A dictation in a row beside its field: a microphone, which makes room for a meter and its buttons while one speaks. */
export function DictationControls({ state, disabled = false, ...actions }: Props) {
  const { t } = useTranslation();
  // Each selector gives back a single value, and zustand renders again when that value changes.
  // Volume and the duration tick live in the same store, so without these narrow selectors the
  // whole row would render on every sound level.
  const isRecording = useStore(state, (dictation) => dictation.isRecording);
  const isProcessing = useStore(state, (dictation) => dictation.isProcessing);
  const hasFailed = useStore(state, ({ status }) => status === "failed");
  // May be null although the dictation has failed: `Dictation` sets the status first and the error
  // in a second update. The text without a reason covers that moment.
  const error = useStore(state, (dictation) => dictation.error);
  // While the microphone is still opening, `status` is "recording" but `isRecording` is false, so
  // this button stays. Pressing it again does no harm, as `startDictation` returns in that status.
  if (!isRecording && !isProcessing && !hasFailed)
    return (
      <SmallButton icon={Mic} label={t("message.dictation.start")} disabled={disabled} onPress={actions.onStart} />
    );
  // On confirming, `isProcessing` turns true while `isRecording` is still true, so the spinner
  // must be tested before the accept buttons. The X also shows after a failure, where
  // `cancelDictation` does nothing and `discardFailedDictation` is what drops the recording.
  return (
    <View style={styles.row}>
      {hasFailed ? (
        <Text role="alert" numberOfLines={2} style={styles.error}>
          {error ? t("message.dictation.failed", { error }) : t("message.dictation.failedRetry")}
        </Text>
      ) : (
        <RecordingMeter state={state} size="small" />
      )}
      <SmallButton
        icon={X}
        label={t("message.dictation.cancel")}
        disabled={isProcessing && !hasFailed}
        onPress={actions.onCancel}
      />
      {isProcessing ? (
        <View role="status" aria-label={t("message.dictation.transcribing")} style={styles.spinner}>
          <ActivityIndicator aria-hidden uniProps={({ colors }) => ({ color: colors.foreground })} />
        </View>
      ) : hasFailed ? (
        <SmallButton isMain icon={RotateCw} label={t("message.dictation.retry")} onPress={actions.onRetry} />
      ) : (
        <>
          <SmallButton icon={Check} label={t("message.dictation.insert")} onPress={actions.onAccept} />
          <SmallButton
            isMain
            icon={ArrowUp}
            label={t("message.dictation.insertAndSend")}
            onPress={actions.onAcceptAndSend}
          />
        </>
      )}
    </View>
  );
}

interface ButtonProps {
  icon: ComponentType<{ size: number; color: string }>;
  label: string;
  /** The button that most people want next. */
  isMain?: boolean;
  disabled?: boolean;
  onPress: () => void;
}

function SmallButton({ icon, label, isMain = false, disabled = false, onPress }: ButtonProps) {
  // Later styles win: a disabled button takes its opacity from `disabled`, even while pressed.
  return (
    <Pressable
      role="button"
      aria-label={label}
      {...ariaState({ disabled })}
      disabled={disabled}
      hitSlop={BEYOND}
      onPress={onPress}
      style={({ pressed }) => [
        styles.button,
        isMain && styles.main,
        pressed && styles.pressed,
        disabled && styles.disabled,
      ]}
    >
      <ThemedIcon icon={icon} size={ICON_SIZE.sm} color={isMain ? ({ surface0 }) => surface0 : foreground} />
    </Pressable>
  );
}

/**
 * With 6 pixels of slop on each side, a button of 32 answers within 44. The row's gap of 2 * 6 =
 * 12 lets neighbouring areas meet without overlapping, so change these together.
 */
const BUTTON = 32;
/** How far around a button a finger may miss it, in pixels. */
const BEYOND = 6;

const styles = StyleSheet.create(({ colors, spacing, borderRadius, borderWidth, opacity, text }) => ({
  row: { flexDirection: "row", alignItems: "center", gap: 2 * BEYOND },
  error: { flexShrink: 1, marginRight: spacing[1], ...text.caption, color: colors.statusDanger },
  spinner: { width: BUTTON, height: BUTTON, alignItems: "center", justifyContent: "center" },
  button: {
    width: BUTTON,
    height: BUTTON,
    flexShrink: 0,
    alignItems: "center",
    justifyContent: "center",
    borderWidth: borderWidth[1],
    borderColor: colors.border,
    borderRadius: borderRadius.full,
    backgroundColor: colors.surface0,
    _web: { _before: { content: '""', position: "absolute", inset: -BEYOND } },
  },
  main: { borderColor: colors.foreground, backgroundColor: colors.foreground },
  pressed: { opacity: 0.8 },
  disabled: { opacity: opacity[50] },
}));
