/*
 * Draws a one-line text field in a box, with an icon before it and a clear button behind it. The
 * input keeps the text itself; each change goes out through `onChangeText`, and the parent's copy
 * comes back as `value`. That copy gives the first text and decides whether the clear button is
 * drawn. So a parent that does not store what it is told gets a field that can be typed in, but
 * whose button never follows the text.
 */
import { useRef, useState } from "react";
import { Pressable, View } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { Search, X } from "@/ui/icons";
import { EditingTextInput } from "@/ui/text-input/editing-text-input";
import type { EditingTextInputHandle } from "@/ui/text-input/editing-text-input-props";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";

interface Props {
  /** What stands in the field at first. Later only "" has an effect there: it empties it. */
  value: string;
  onChangeText: (text: string) => void;
  placeholder: string;
  /**
   * Left out, the placeholder is read aloud instead.
   */
  accessibilityLabel?: string;
  clearAccessibilityLabel: string;
}

/** The search above a list, with a button that empties it. */
export function SearchField({ value, onChangeText, placeholder, accessibilityLabel, clearAccessibilityLabel }: Props) {
  const input = useRef<EditingTextInputHandle>(null);
  // Changes the look of the box alone. The border runs round icon, input and button, so the input
  // cannot draw it by its own focus style.
  const [isFocused, setFocused] = useState(false);
  const { colors } = useUnistyles().theme;
  return (
    <View style={[styles.box, isFocused && styles.focused]}>
      <ThemedIcon icon={Search} size={14} color={foregroundMuted} />
      <EditingTextInput
        ref={input}
        initialValue={value}
        onChangeText={onChangeText}
        placeholder={placeholder}
        placeholderTextColor={colors.foregroundMuted}
        accessibilityLabel={accessibilityLabel ?? placeholder}
        autoCapitalize="none"
        autoCorrect={false}
        returnKeyType="search"
        onFocus={() => setFocused(true)}
        onBlur={() => setFocused(false)}
        style={styles.input}
      />
      {value !== "" && (
        <Pressable
          role="button"
          accessibilityLabel={clearAccessibilityLabel}
          hitSlop={8}
          onPress={() => {
            // The text lives in the input, so it is emptied there through the handle, and the
            // parent is told as well. Focus goes back to the field, so that a new search can be
            // typed at once. When the parent has stored "", this button is gone.
            input.current?.replaceText("");
            input.current?.focus();
            onChangeText("");
          }}
        >
          <ThemedIcon icon={X} size={14} color={foregroundMuted} />
        </Pressable>
      )}
    </View>
  );
}

const styles = StyleSheet.create(({ borderRadius, borderWidth, colors, spacing, text }) => ({
  box: {
    flexGrow: 1,
    flexShrink: 1,
    flexBasis: 160,
    maxWidth: 420,
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    minHeight: { xs: 44, md: 32 },
    paddingHorizontal: spacing[3],
    borderWidth: borderWidth[1],
    borderColor: colors.border,
    borderRadius: borderRadius.md,
    backgroundColor: colors.surface1,
  },
  focused: { borderColor: colors.accent, backgroundColor: colors.surface2 },
  input: {
    flex: 1,
    minWidth: 0,
    minHeight: 20,
    padding: 0,
    color: colors.foreground,
    fontSize: text.body.fontSize,
    // The whole box shows that the field has the focus.
    _web: { outlineWidth: 0 },
  },
}));
