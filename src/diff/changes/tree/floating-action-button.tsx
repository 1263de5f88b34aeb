/*
 * Draws a round button that floats over the lower right corner of its parent, and exports the
 * height that content beneath has to leave free for it.
 */
import type { ComponentType } from "react";
import { StyleSheet } from "react-native-unistyles";
import { PressHighlight } from "@/ui/press-highlight";
import { ICON_SIZE, SPACING } from "@/ui/theme/scales";
import { foreground, ThemedIcon } from "@/ui/themed-icon";

const SIZE = 56;
/**
 * Both the offset from the edges and the clearance use this, so the two change together.
 */
const MARGIN = SPACING[4];
/** What it takes of the lower edge: what lies under it ends with so much room. */
export const FLOATING_ACTION_BUTTON_CLEARANCE = SIZE + MARGIN;

interface Props {
  icon: ComponentType<{ size: number; color: string }>;
  accessibilityLabel: string;
  onPress: () => void;
  testID?: string;
}

/** A round button over the lower right corner. */
export function FloatingActionButton({ icon, accessibilityLabel, onPress, testID }: Props) {
  return (
    <PressHighlight
      role="button"
      aria-label={accessibilityLabel}
      testID={testID}
      onPress={onPress}
      style={styles.button}
      highlightStyle={styles.pressed}
    >
      <ThemedIcon icon={icon} size={ICON_SIZE.lg} color={foreground} />
    </PressHighlight>
  );
}

/**
 * Absolute placement takes no room in the layout. Whatever scrolls beneath needs the clearance as
 * padding, or its end stays covered by the button.
 */
const styles = StyleSheet.create(({ borderRadius, colors, shadow }) => ({
  button: {
    position: "absolute",
    right: MARGIN,
    bottom: MARGIN,
    width: SIZE,
    height: SIZE,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: borderRadius.full,
    backgroundColor: colors.surface3,
    zIndex: 10,
    ...shadow.md,
  },
  pressed: { backgroundColor: colors.highlight.pressed },
}));
