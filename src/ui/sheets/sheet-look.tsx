import {
  BottomSheetBackdrop,
  BottomSheetHandle,
  type BottomSheetBackdropProps,
  type BottomSheetBackgroundProps,
  type BottomSheetHandleProps,
} from "@gorhom/bottom-sheet";
import type { ComponentProps } from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { baseColors } from "../theme/palette";

/** The kit names its parts in English, as sliders and buttons. Header, Escape and the back button serve better. */
export const unspoken = {
  accessible: false,
  accessibilityRole: null,
  accessibilityLabel: null,
  accessibilityHint: null,
};

export function SheetBackdrop(props: ComponentProps<typeof BottomSheetBackdrop>) {
  return <BottomSheetBackdrop {...props} {...unspoken} appearsOnIndex={0} disappearsOnIndex={-1} opacity={0.45} />;
}

/** Of a sheet that can't be closed now: a press beside it does nothing. */
export function LockedBackdrop(props: BottomSheetBackdropProps) {
  return <SheetBackdrop {...props} pressBehavior="none" />;
}

// The kit's own views know nothing of themed styles.
const indicator = { backgroundColor: baseColors.zinc[600], width: 36 };

export function SheetHandle(props: BottomSheetHandleProps) {
  return <BottomSheetHandle {...props} {...unspoken} indicatorStyle={indicator} />;
}

export function SheetBackground({ style }: BottomSheetBackgroundProps) {
  return <View pointerEvents="none" style={[style, styles.background]} />;
}

const styles = StyleSheet.create((theme) => ({
  background: {
    backgroundColor: theme.colors.surface0,
    borderTopLeftRadius: theme.borderRadius["2xl"],
    borderTopRightRadius: theme.borderRadius["2xl"],
  },
}));
