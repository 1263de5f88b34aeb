/*
 * Draws the rows of a menu that are not choices: captions, dividers, hints and a text field. None
 * of them reads the menu's context, so they neither open nor close anything. The plain parts put
 * the caller's content into styled views, while the text field also remembers whether it has the
 * focus and passes its text on through the caller's callbacks. All share one themed stylesheet,
 * where the field borrows the geometry of items.
 */
import { useState, type ReactNode } from "react";
import { Text, View, type StyleProp, type ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { AdaptiveTextInput } from "../text-input/adaptive-text-input";
import { menuRowGeometry } from "./menu-row";

/**
 * The style lands on the outer view after the row's own, so the caller wins where both set a
 * property.
 */
interface MenuPartProps {
  style?: StyleProp<ViewStyle>;
  testID?: string;
}

/** The caption of a section. */
export function MenuLabel({ children, style, testID }: MenuPartProps & { children: ReactNode }) {
  return (
    <View testID={testID} style={[styles.label, style]}>
      <Text style={styles.small}>{children}</Text>
    </View>
  );
}

export function MenuSeparator({ style, testID }: MenuPartProps) {
  return <View role="separator" testID={testID} style={[styles.separator, style]} />;
}

interface MenuHintProps extends MenuPartProps {
  children: ReactNode;
  /** A text at the far end. */
  trailing?: string;
}

/**
 * Both texts keep to one line and may shrink, so two long ones are cut short instead of pushing
 * each other out of the row.
 */
export function MenuHint({ children, trailing, style, testID }: MenuHintProps) {
  return (
    <View testID={testID} style={[styles.hint, style]}>
      <Text numberOfLines={1} style={[styles.small, styles.shrink]}>
        {children}
      </Text>
      {trailing && (
        <Text numberOfLines={1} style={[styles.small, styles.shrink]}>
          {trailing}
        </Text>
      )}
    </View>
  );
}

interface MenuTextFieldProps {
  initialValue?: string;
  onChangeText?: (text: string) => void;
  placeholder?: string;
  accessibilityLabel?: string;
  autoFocus?: boolean;
  editable?: boolean;
  onSubmitEditing?: () => void;
  testID?: string;
}

/**
 * Without a label of its own the field is announced by its placeholder. The focus handlers belong
 * to this component, which is why the props offer none to callers.
 */
export function MenuTextField({ accessibilityLabel, placeholder, ...input }: MenuTextFieldProps) {
  const [isFocused, setFocused] = useState(false);
  return (
    <View style={[styles.field, isFocused && styles.focusedField]}>
      <AdaptiveTextInput
        {...input}
        placeholder={placeholder}
        accessibilityLabel={accessibilityLabel ?? placeholder}
        autoCapitalize="none"
        autoCorrect={false}
        returnKeyType="done"
        onFocus={() => setFocused(true)}
        onBlur={() => setFocused(false)}
        style={styles.input}
      />
    </View>
  );
}

/**
 * In `field` the border colour must follow the spread, since the shared geometry sets a
 * transparent one. Focus changes that colour but not the width, so the row doesn't move when it is
 * entered.
 */
const styles = StyleSheet.create((theme) => {
  const { colors, fontSize, spacing, borderWidth, text } = theme;
  return {
    small: { color: colors.foregroundMuted, ...text.caption },
    shrink: { flexShrink: 1 },
    label: { paddingHorizontal: spacing[3], paddingTop: spacing[2], paddingBottom: spacing[1] },
    separator: { height: 1, marginVertical: spacing[1], backgroundColor: colors.accentBorder },
    hint: {
      flexDirection: "row",
      justifyContent: "space-between",
      gap: spacing[2],
      paddingHorizontal: spacing[3],
      paddingVertical: spacing[2],
    },
    field: { ...menuRowGeometry(theme), borderColor: colors.border, backgroundColor: colors.surface2 },
    focusedField: { borderColor: colors.accentBorder },
    input: {
      width: "100%",
      padding: 0,
      fontSize: fontSize.sm,
      lineHeight: 18,
      borderWidth: borderWidth[0],
      // The row around it shows the focus.
      _web: { outlineWidth: 0 },
    },
  };
});
