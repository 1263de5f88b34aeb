/*
 * A settings row with a text field that holds its own text. Every edit goes out through
 * onChangeText and nothing comes back in by itself, so an owner that wants to change the text
 * later has to do it through the ref.
 */
import type { Ref } from "react";
import { FormTextInput } from "../controls/form-text-input";
import type { EditingTextInputHandle } from "../text-input/editing-text-input-props";
import { useIsCompactFormFactor } from "../use-compact-form-factor";
import { SettingsRow, type SettingsRowProps } from "./settings-row";

interface SettingsInputProps extends Omit<SettingsRowProps, "children"> {
  ref?: Ref<EditingTextInputHandle>;
  /** The text to start with; the field keeps its own from then on. */
  initialValue?: string;
  onChangeText: (text: string) => void;
  placeholder?: string;
  disabled?: boolean;
  secureTextEntry?: boolean;
}

export function SettingsInput({
  ref,
  initialValue,
  onChangeText,
  placeholder,
  disabled = false,
  secureTextEntry,
  ...row
}: SettingsInputProps) {
  // The hook is called inside the markup, which works because every render reaches it; an early
  // return above would break the order of hooks.
  return (
    <SettingsRow {...row}>
      <FormTextInput
        ref={ref}
        size={useIsCompactFormFactor() ? "md" : "sm"}
        initialValue={initialValue}
        onChangeText={onChangeText}
        placeholder={placeholder}
        editable={!disabled}
        secureTextEntry={secureTextEntry}
        accessibilityLabel={row.label}
        style={wide}
      />
    </SettingsRow>
  );
}

const wide = { minWidth: 180 };
