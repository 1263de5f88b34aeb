/*
 * Draws a box in one of three theme surfaces around its children. The tone picks the style of the
 * same name, and the border brings the rounded corners with it. The caller's style stands last in
 * the list, so it wins over the card's own.
 */
import type { ReactNode } from "react";
import { View, type StyleProp, type ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { CODE_SURFACE_DATASET } from "./code-surface-dataset";

export interface SurfaceCardProps {
  children?: ReactNode;
  tone?: "surface0" | "surface1" | "surface2";
  bordered?: boolean;
  style?: StyleProp<ViewStyle>;
  testID?: string;
  accessibilityLabel?: string;
  codeSurface?: boolean;
}

export function SurfaceCard({
  children,
  tone = "surface1",
  bordered = true,
  style,
  testID,
  accessibilityLabel,
  codeSurface = false,
}: SurfaceCardProps) {
  // A label also makes the card a single accessible element, so a screen reader reads it as one
  // instead of going through its children.
  return (
    <View
      testID={testID}
      accessible={accessibilityLabel !== undefined}
      accessibilityLabel={accessibilityLabel}
      dataSet={codeSurface ? CODE_SURFACE_DATASET : undefined}
      style={[styles.card, styles[tone], bordered && styles.bordered, style]}
    >
      {children}
    </View>
  );
}

/**
 * The surface keys must be the names in `tone`, since `styles[tone]` finds them by that.
 */
const styles = StyleSheet.create(({ colors, borderRadius, borderWidth }) => ({
  card: { overflow: "hidden" },
  surface0: { backgroundColor: colors.surface0 },
  surface1: { backgroundColor: colors.surface1 },
  surface2: { backgroundColor: colors.surface2 },
  bordered: { borderRadius: borderRadius.lg, borderWidth: borderWidth[1], borderColor: colors.border },
}));
