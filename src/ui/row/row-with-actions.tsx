import type { ReactNode } from "react";
import { Pressable, View, type StyleProp, type ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";

interface Props {
  /** All that the row says, for screen readers. */
  label: string;
  onPress: () => void;
  /** For a row that opens and closes what stands below it. */
  expanded?: boolean;
  disabled?: boolean;
  children: ReactNode;
  /** Buttons at the row's end. */
  actions?: ReactNode;
  style?: StyleProp<ViewStyle>;
  testID?: string;
}

/**
 * A row that can be pressed and has buttons of its own. In a page no button may lie inside another, so the row's lies
 * under everything else, and what is to be read lets the pointer through.
 */
export function RowWithActions({ label, onPress, expanded, disabled, children, actions, style, testID }: Props) {
  return (
    <View style={[styles.row, !disabled && styles.hovers, style]}>
      <Pressable
        role="button"
        aria-label={label}
        aria-expanded={expanded}
        aria-disabled={disabled}
        disabled={disabled}
        onPress={onPress}
        testID={testID}
        style={({ pressed }) => [styles.ground, pressed && styles.pressed]}
      />
      <View aria-hidden style={styles.content}>
        {children}
      </View>
      {actions}
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing }) => ({
  row: { flexDirection: "row", alignItems: "center", gap: spacing[2] },
  // Without a drawing for each row that the pointer passes.
  hovers: { _web: { _hover: { backgroundColor: colors.surfaceSidebarHover } } },
  ground: { position: "absolute", top: 0, right: 0, bottom: 0, left: 0, _web: { outlineOffset: -2 } },
  pressed: { backgroundColor: colors.highlight.pressed },
  content: {
    flex: 1,
    minWidth: 0,
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    pointerEvents: "none",
  },
}));
