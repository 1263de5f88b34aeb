/*
 * Measures the space of the row's texts and then draws them once more, in the foreground colour,
 * within a window that wanders across. The overlay takes no touches and is hidden from screen
 * readers, which would otherwise read the texts twice.
 */
import { useState } from "react";
import { View } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { WanderingWindow } from "@/ui/wandering-window";
import type { LabelShimmerProps } from "./label-shimmer-props";
import { getShimmerPeakWidth } from "./shimmer-metrics";

/** A light that wanders over the texts that lie below it. */
export function LabelShimmer({ seconds, renderTexts }: LabelShimmerProps) {
  const { foreground } = useUnistyles().theme.colors;
  // No light is drawn while this is 0. Later changes of up to 0.5 are ignored, so that rounding
  // doesn't redraw the window.
  const [width, setWidth] = useState(0);
  return (
    <View
      pointerEvents="none"
      importantForAccessibility="no-hide-descendants"
      accessibilityElementsHidden
      style={styles.overlay}
      onLayout={({ nativeEvent: { layout } }) =>
        setWidth((before) => (Math.abs(before - layout.width) > 0.5 ? layout.width : before))
      }
    >
      {width > 0 && (
        <WanderingWindow width={width} peakWidth={getShimmerPeakWidth(width)} seconds={seconds}>
          <View style={styles.texts}>{renderTexts(foreground)}</View>
        </WanderingWindow>
      )}
    </View>
  );
}

/**
 * Direction and gap must match those of the badge's texts, or the copy would lie beside them.
 */
const styles = StyleSheet.create(({ spacing }) => ({
  overlay: { position: "absolute", top: 0, bottom: 0, left: 0, right: 0, overflow: "hidden" },
  texts: { flexDirection: "row", gap: spacing[2] },
}));
