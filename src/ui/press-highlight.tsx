/*
 * Wraps `Pressable` so that a second style is laid over the caller's while it is pressed. The
 * other props, `ref` among them, pass through unchanged.
 */
import { Pressable, type HostInstance, type PressableProps, type StyleProp, type ViewStyle } from "react-native";
import type { Ref } from "react";

export interface PressHighlightProps extends Omit<PressableProps, "style"> {
  ref?: Ref<HostInstance>;
  /**
   * A function is called with both flags; `hovered` is false where the platform does not report
   * it.
   */
  style?: StyleProp<ViewStyle> | ((state: { pressed: boolean; hovered: boolean }) => StyleProp<ViewStyle>);
  /** Lies over the style while pressed. */
  highlightStyle?: StyleProp<ViewStyle>;
}

/** A pressable that shows that it is being pressed. */
export function PressHighlight({ style, highlightStyle, ...pressable }: PressHighlightProps) {
  return (
    <Pressable
      {...pressable}
      style={({ pressed, hovered = false }: { pressed: boolean; hovered?: boolean }) => [
        typeof style === "function" ? style({ pressed, hovered }) : style,
        pressed && highlightStyle,
      ]}
    />
  );
}
