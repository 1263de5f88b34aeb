/*
 * Draws a pressable row with the caller's content and a chevron behind it. It holds no state:
 * opening is up to the press handler that comes in with the other pressable props.
 */
import type { ReactNode, Ref } from "react";
import { Pressable, View, type HostInstance, type PressableProps, type StyleProp, type ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { ChevronDown } from "../icons";
import { ICON_SIZE } from "../theme/scales";
import { foregroundMuted, ThemedIcon } from "../themed-icon";

export interface ComboboxTriggerProps extends Omit<PressableProps, "children" | "style"> {
  /**
   * An ordinary prop here: it reaches the pressable with the rest of the props.
   */
  ref?: Ref<HostInstance>;
  children?: ReactNode;
  /** In place of the usual one; null for none. */
  chevron?: ReactNode;
  style?: StyleProp<ViewStyle> | ((state: { pressed: boolean }) => StyleProp<ViewStyle>);
  /** As wide as what it stands in. */
  block?: boolean;
}

/** The button that opens a combobox, which stands beside it. */
export function ComboboxTrigger({ children, chevron, style, block = false, ...pressable }: ComboboxTriggerProps) {
  // Order matters: a caller can replace the role, which stands before the spread, but not what
  // follows it. Keeping the view from being collapsed leaves a native one to measure.
  return (
    <Pressable
      role="button"
      {...pressable}
      collapsable={false}
      style={(state) => [styles.trigger, typeof style === "function" ? style(state) : style]}
    >
      <View style={[styles.content, block && styles.block]}>
        {children}
        {chevron === undefined ? (
          <View style={styles.chevron}>
            <ThemedIcon icon={ChevronDown} size={ICON_SIZE.sm} color={foregroundMuted} />
          </View>
        ) : (
          chevron
        )}
      </View>
    </Pressable>
  );
}

/**
 * The minimum widths of 0 let long content shrink, while the chevron keeps its size.
 */
const styles = StyleSheet.create(({ spacing }) => ({
  trigger: { flexDirection: "row", alignItems: "center", minWidth: 0, maxWidth: "100%" },
  content: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[1],
    flexShrink: 1,
    minWidth: 0,
    maxWidth: "100%",
  },
  block: { flexGrow: 1, gap: spacing[2] },
  chevron: { flexShrink: 0, transform: [{ translateY: 1 }] },
}));
