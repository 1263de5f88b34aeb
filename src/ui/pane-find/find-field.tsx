/*
 * Draws a text field in a frame, with room for something after the text. The frame's look follows
 * two flags kept here: focus, which the input reports, and hover, which the frame reports. The
 * text is not kept in state: it starts from `initialValue`, and changes go out through
 * `onChangeText`. The handle in `ref` is the input's, not the frame's, and through it a caller can
 * focus the field or replace its text.
 */
import { useState, type ReactNode, type Ref } from "react";
import { View, type TextInputProps } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { createControlGeometry, resolveControlInteractionStyles } from "../controls/control-geometry";
import { EditingTextInput } from "../text-input/editing-text-input";
import type { EditingTextInputHandle } from "../text-input/editing-text-input-props";

interface Props extends Pick<TextInputProps, "onChangeText" | "onKeyPress" | "autoFocus" | "returnKeyType"> {
  ref?: Ref<EditingTextInputHandle>;
  /**
   * Both the placeholder and the accessible name, so the field still has a name once text covers
   * the placeholder.
   */
  label: string;
  initialValue: string;
  /**
   * A minimum for the frame, which still grows with taller content.
   */
  height: number;
  /** After the text. */
  trailing?: ReactNode;
}

/**
 * `input` is spread before the fixed props, so those win, among them the focus handlers that keep
 * `focused` right.
 */
export function FindField({ ref, label, initialValue, height, trailing, ...input }: Props) {
  // What a themed style holds changes with the theme, though the style stays the same.
  "use no memo";
  const { colors } = useUnistyles().theme;
  const [focused, setFocused] = useState(false);
  const [hovered, setHovered] = useState(false);
  return (
    <View
      onPointerEnter={() => setHovered(true)}
      onPointerLeave={() => setHovered(false)}
      style={[styles.frame, { minHeight: height }, resolveControlInteractionStyles(styles, { focused, hovered })]}
    >
      <EditingTextInput
        {...input}
        ref={ref}
        initialValue={initialValue}
        accessibilityLabel={label}
        placeholder={label}
        placeholderTextColor={colors.foregroundMuted}
        selectTextOnFocus
        autoCapitalize="none"
        autoCorrect={false}
        submitBehavior="submit"
        onFocus={() => setFocused(true)}
        onBlur={() => setFocused(false)}
        style={styles.input}
      />
      {trailing}
    </View>
  );
}

const styles = StyleSheet.create((theme) => ({
  frame: {
    flex: 1,
    minWidth: 0,
    flexDirection: "row",
    alignItems: "center",
    gap: theme.spacing[2],
    paddingHorizontal: theme.spacing[2],
    borderRadius: theme.borderRadius.md,
    backgroundColor: theme.colors.surface2,
  },
  controlRest: { ...createControlGeometry(theme).controlRest },
  controlHover: { ...createControlGeometry(theme).controlHover },
  controlActive: { ...createControlGeometry(theme).controlActive },
  input: {
    ...theme.text.body,
    flex: 1,
    minWidth: 0,
    padding: 0,
    color: theme.colors.foreground,
    outlineWidth: 0,
    outlineColor: "transparent",
  },
}));
