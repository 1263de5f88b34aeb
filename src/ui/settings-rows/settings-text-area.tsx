import { useEffect, useRef } from "react";
import { View, type StyleProp, type TextStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { AdaptiveTextInput } from "../text-input/adaptive-text-input";
import type { EditingTextInputHandle } from "../text-input/editing-text-input-props";
import { settingsStyles } from "./settings-styles";

interface Props {
  accessibilityLabel: string;
  value: string;
  /** Gets the whole text with every edit. */
  onChangeText: (text: string) => void;
  placeholder?: string;
  editable?: boolean;
  style?: StyleProp<TextStyle>;
}

/** A field of several lines. It also follows a value that its owner changes, such as when an edit is taken back. */
export function SettingsTextArea({ value, onChangeText, style, ...input }: Props) {
  const field = useRef<EditingTextInputHandle>(null);
  useEffect(() => {
    if (field.current?.getText() !== value) field.current?.replaceText(value);
  }, [value]);
  return (
    <AdaptiveTextInput
      {...input}
      ref={field}
      multiline
      initialValue={value}
      onChangeText={onChangeText}
      style={[styles.area, style]}
    />
  );
}

export function SettingsTextAreaCard(area: Props) {
  return (
    <View style={settingsStyles.card}>
      <SettingsTextArea {...area} />
    </View>
  );
}

const styles = StyleSheet.create(({ spacing, text }) => ({
  area: {
    minHeight: 96,
    padding: spacing[4],
    textAlignVertical: "top",
    ...text.body,
    // The card would cut off a ring around the field.
    _web: { outlineOffset: -2 },
  },
}));
