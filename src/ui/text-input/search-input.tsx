import type { ComponentProps } from "react";
import { View, type StyleProp, type ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { isWeb } from "@/device/platform";
import { CONTROL_HEIGHTS } from "../controls/control-geometry";
import { Search } from "../icons";
import { foregroundMuted, ThemedIcon } from "../themed-icon";
import { AdaptiveTextInput } from "./adaptive-text-input";

type SearchInputProps = Omit<ComponentProps<typeof AdaptiveTextInput>, "style"> & {
  placeholder: string;
  /** In a page alone: on a phone the keyboard would cover the list. */
  autoFocus?: boolean;
  /** Also there, for what can hardly be chosen without typing. */
  autoFocusOnPhones?: boolean;
  /** Of the row. */
  style?: StyleProp<ViewStyle>;
};

/** The search field at the head of a picker or a sheet. */
export function SearchInput({
  placeholder,
  autoFocus = false,
  autoFocusOnPhones = false,
  style,
  ...input
}: SearchInputProps) {
  return (
    <View style={[styles.row, style]}>
      <ThemedIcon icon={Search} size={16} color={foregroundMuted} />
      <AdaptiveTextInput
        {...input}
        autoFocus={isWeb ? autoFocus : autoFocusOnPhones}
        placeholder={placeholder}
        accessibilityLabel={placeholder}
        autoCapitalize="none"
        autoCorrect={false}
        style={styles.input}
      />
    </View>
  );
}

const styles = StyleSheet.create(({ colors, fontSize, spacing, borderWidth }) => ({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    paddingHorizontal: spacing[3],
    borderBottomWidth: borderWidth[1],
    borderBottomColor: colors.border,
  },
  // The caret shows well enough where the one field of a picker or sheet has the focus.
  input: {
    flex: 1,
    minWidth: 0,
    minHeight: { xs: CONTROL_HEIGHTS.field, md: 0 },
    paddingVertical: spacing[2],
    fontSize: fontSize.base,
    _web: { outlineWidth: 0 },
  },
}));
