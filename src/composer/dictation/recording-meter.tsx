import { Text } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { useStore } from "zustand";
import type { StoreApi } from "zustand/vanilla";
import { VolumeMeter } from "@/ui/volume-meter";
import type { DictationState } from "./dictation";

interface Props {
  state: StoreApi<DictationState>;
  /** Large on the accent's colour, small on the page's. */
  size: "large" | "small";
}

/** How loud it is, and for how long. Apart from what stands around it, since it moves all the time. */
export function RecordingMeter({ state, size }: Props) {
  const { colors } = useUnistyles().theme;
  const volume = useStore(state, (dictation) => dictation.volume);
  return (
    <>
      <VolumeMeter volume={volume} color={size === "large" ? colors.accentForeground : colors.foreground} />
      <RecordingDuration state={state} size={size} />
    </>
  );
}

export function RecordingDuration({ state, size }: Props) {
  const duration = useStore(state, (dictation) => dictation.duration);
  return <Text style={[styles.duration, styles[size]]}>{formatDuration(duration)}</Text>;
}

function formatDuration(seconds: number): string {
  return [Math.floor(seconds / 60), seconds % 60].map((part) => String(part).padStart(2, "0")).join(":");
}

const styles = StyleSheet.create(({ colors, text, fontWeight }) => ({
  duration: { fontVariant: ["tabular-nums"] },
  large: { ...text.lead, fontWeight: fontWeight.semibold, color: colors.accentForeground },
  small: { ...text.bodyStrong, color: colors.foreground },
}));
