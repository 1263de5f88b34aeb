import { useEffect, useRef } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { FormTextInput } from "../controls/form-text-input";
import type { EditingTextInputHandle } from "../text-input/editing-text-input-props";
import { useIsCompactFormFactor } from "../use-compact-form-factor";
import { SettingsRow, type SettingsRowProps } from "./settings-row";

interface SettingsDraftInputProps extends Omit<SettingsRowProps, "children"> {
  /** What is stored now. */
  value: string;
  /** The text as it can be stored; null for what can't be, which gives way to the last good value. */
  parse: (text: string) => string | null;
  /** Called when the field is left or sent with something new. */
  onCommit: (value: string) => void;
  /** Told of every keystroke. */
  onDraft?: (text: string) => void;
  /** A whole number: takes digits alone. */
  isNumber?: boolean;
  /** Behind the field. */
  unit?: string;
  placeholder?: string;
  accessibilityLabel?: string;
}

/** Where the caret is. Only pages can tell. */
function findCaret(field: { getNativeRef?: () => { selectionStart: number | null } | null } | null): number | null {
  return field?.getNativeRef?.()?.selectionStart ?? null;
}

const digitsOf = (text: string) => text.replaceAll(/[^0-9]/g, "");

/** A setting that is typed. It counts when the field is left or sent, and follows a value that comes from elsewhere. */
export function SettingsDraftInput({
  value,
  parse,
  onCommit,
  onDraft,
  isNumber = false,
  unit,
  placeholder,
  accessibilityLabel,
  ...row
}: SettingsDraftInputProps) {
  const isCompact = useIsCompactFormFactor();
  const field = useRef<EditingTextInputHandle>(null);
  // Enter also leaves the field on a phone: the second of the two comes before the first has been drawn.
  const stored = useRef(value);

  function show(text: string, caret?: number) {
    if (field.current?.getText() === text) return;
    field.current?.replaceText(text, caret === undefined ? undefined : { start: caret, end: caret });
    onDraft?.(text);
  }

  useEffect(() => {
    if (stored.current === value) return;
    const isBeingTyped = field.current?.getText() !== stored.current;
    stored.current = value;
    if (isBeingTyped) return; // What is being typed counts when the field is left.
    field.current?.replaceText(value);
    onDraft?.(value);
  }, [value, onDraft]);

  function edit(text: string) {
    const kept = isNumber ? digitsOf(text) : text;
    if (kept === text) {
      onDraft?.(text);
      return;
    }
    const caret = findCaret(field.current) ?? text.length;
    show(kept, digitsOf(text.slice(0, caret)).length);
  }

  function commit() {
    const next = parse(field.current?.getText() ?? "") ?? stored.current;
    show(next);
    if (next === stored.current) return;
    stored.current = next;
    onCommit(next);
  }

  return (
    <SettingsRow {...row}>
      <View style={styles.control}>
        <FormTextInput
          ref={field}
          size={isCompact ? "md" : "sm"}
          initialValue={value}
          onChangeText={edit}
          onBlur={commit}
          onSubmitEditing={commit}
          placeholder={placeholder}
          accessibilityLabel={accessibilityLabel ?? row.label}
          autoCapitalize="none"
          autoCorrect={false}
          spellCheck={false}
          {...(isNumber && numeric)}
          style={isNumber ? styles.number : isCompact ? styles.lineOfText : styles.text}
        />
        {unit && <Text style={styles.unit}>{unit}</Text>}
      </View>
    </SettingsRow>
  );
}

const numeric = { inputMode: "numeric", keyboardType: "number-pad", selectTextOnFocus: true } as const;

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  control: { flexDirection: "row", alignItems: "center", gap: spacing[2], maxWidth: "100%" },
  number: { width: 104, textAlign: "right" },
  text: { width: 240, maxWidth: "100%", flexShrink: 1 },
  // In a narrow window it has a line of its own.
  lineOfText: { width: 360, maxWidth: "100%", flexShrink: 1 },
  unit: { color: colors.foregroundMuted, ...text.body },
}));
