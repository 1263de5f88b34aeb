/*
 * Puts the adaptive text input into a pressable frame that shows hover, focus and the disabled
 * state. The caller's style is split, so box properties reach the frame and text properties the
 * input. Name and error come from the surrounding Field through context. Hover and focus are local
 * state, while the text itself is left to the inner input.
 */
import { use, useRef, useState, type ComponentProps, type Ref } from "react";
import { Pressable } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { mergeRefs } from "../merge-refs";
import { AdaptiveTextInput } from "../text-input/adaptive-text-input";
import type { EditingTextInputHandle } from "../text-input/editing-text-input-props";
import { createControlGeometry, resolveControlInteractionStyles } from "./control-geometry";
import { FieldContext } from "./field";
import { splitFormTextInputStyle } from "./split-form-text-input-style";

/**
 * The inherited `ref` is dropped and declared anew, because the component merges the caller's ref
 * with its own.
 */
interface FormTextInputProps extends Omit<ComponentProps<typeof AdaptiveTextInput>, "ref"> {
  ref?: Ref<EditingTextInputHandle>;
  size?: "sm" | "md";
}

/** The text field of forms, in the frame that all fields share. */
export function FormTextInput({
  ref,
  size = "md",
  style,
  editable = true,
  onFocus,
  onBlur,
  ...input
}: FormTextInputProps) {
  // What a themed style holds changes with the theme, though the style stays the same.
  "use no memo";
  const { colors } = useUnistyles().theme;
  // Outside a Field the context is an empty object, so no name and no error attributes are set.
  // The caller's own props are spread after these and win over them.
  const { label, errorId } = use(FieldContext);
  const { chromeStyle, inputStyle } = splitFormTextInputStyle(style);
  const [focused, setFocused] = useState(false);
  const [hovered, setHovered] = useState(false);
  // Needed for a press on the frame beside the text, which moves the focus into the input.
  const handle = useRef<EditingTextInputHandle>(null);
  return (
    <Pressable
      accessible={false}
      tabIndex={-1}
      disabled={!editable}
      onHoverIn={() => setHovered(true)}
      onHoverOut={() => setHovered(false)}
      onPress={() => handle.current?.focus()}
      style={[
        size === "sm" ? styles.chromeSm : styles.chromeMd,
        resolveControlInteractionStyles(styles, { hovered, focused, disabled: !editable }),
        chromeStyle,
      ]}
    >
      <AdaptiveTextInput
        selectionColor={colors.accent}
        accessibilityLabel={label}
        {...(errorId && { "aria-invalid": true, "aria-describedby": errorId })}
        {...input}
        ref={mergeRefs(handle, ref)}
        editable={editable}
        tabIndex={editable ? undefined : -1}
        onFocus={(event) => {
          // The caller's `onFocus` and `onBlur` are taken out of the rest props, so they run after
          // the state change and do not replace it.
          setFocused(true);
          onFocus?.(event);
        }}
        onBlur={(event) => {
          setFocused(false);
          onBlur?.(event);
        }}
        style={[styles.input, size === "sm" ? styles.textSm : styles.textMd, inputStyle]}
      />
    </Pressable>
  );
}

/**
 * The component names none of the four `control…` styles itself: they are picked through
 * `resolveControlInteractionStyles`, which gets this whole object.
 */
const styles = StyleSheet.create((theme) => ({
  chromeSm: { ...createControlGeometry(theme).fieldControlSm, backgroundColor: theme.colors.surface2 },
  chromeMd: { ...createControlGeometry(theme).fieldControlMd, backgroundColor: theme.colors.surface2 },
  controlRest: { ...createControlGeometry(theme).controlRest },
  controlHover: { ...createControlGeometry(theme).controlHover },
  controlActive: { ...createControlGeometry(theme).controlActive },
  controlDisabled: { ...createControlGeometry(theme).controlDisabled },
  input: {
    flex: 1,
    minWidth: 0,
    padding: 0,
    color: theme.colors.foreground,
    outlineWidth: 0,
    outlineColor: "transparent",
  },
  textSm: { ...createControlGeometry(theme).fieldTextSm },
  textMd: { ...createControlGeometry(theme).fieldTextMd },
}));
