import { useEffect, useImperativeHandle, useRef, useState, type Ref } from "react";
import { TextInput, type TextInputInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { FIELD_AT_REST, readKeyboardField } from "../input/keyboard-field";
import type { TerminalInputHandle } from "./grid-terminal";

interface Props {
  ref?: Ref<TerminalInputHandle>;
  isKeyboardVisible: boolean;
  onFocus: () => void;
  onInput: (text: string) => void;
  /** For keys that are no text, by name. */
  onTerminalKey: (key: string) => void;
}

/** So long it may take until the phone has brought the field back to rest. */
const RESTING_MS = 100;
/** Keyboards name these keys, and then write them as well. */
const writtenKeys = new Map([
  ["Tab", "\t"],
  ["Escape", "\x1b"],
]);

/** Takes the keyboard of the phone for a terminal, which has no text field to be seen. */
export function TerminalInput({ ref, isKeyboardVisible, onFocus, onInput, onTerminalKey }: Props) {
  const field = useRef<TextInputInstance>(null);
  const [text, setText] = useState(FIELD_AT_REST);
  /** What the field still holds, for all that is known here. */
  const before = useRef(FIELD_AT_REST);
  const resting = useRef<ReturnType<typeof setTimeout>>(undefined);
  const written = useRef<string>(undefined);
  useEffect(() => () => clearTimeout(resting.current), []);
  useImperativeHandle(
    ref,
    () => ({
      focus: () => field.current?.focus(),
      blur: () => field.current?.blur(),
      showKeyboard() {
        // A field that has the focus already does not bring a keyboard back that was put away.
        if (!isKeyboardVisible) field.current?.blur();
        field.current?.focus();
      },
    }),
    [isKeyboardVisible],
  );

  function takeText(next: string): void {
    const { text: typed, deleted } = readKeyboardField(next, before.current);
    for (let count = 0; count < deleted; count += 1) onTerminalKey("Backspace");
    if (typed && typed !== written.current) onInput(typed);
    before.current = next;
    written.current = undefined;
    clearTimeout(resting.current);
    // Shown first, so that the field is emptied even when it is typed in twice between two drawings.
    setText(next);
    requestAnimationFrame(() => {
      setText(FIELD_AT_REST);
      clearTimeout(resting.current);
      resting.current = setTimeout(() => (before.current = FIELD_AT_REST), RESTING_MS);
    });
  }

  return (
    <TextInput
      ref={field}
      value={text}
      onChangeText={takeText}
      onFocus={onFocus}
      onSubmitEditing={() => onTerminalKey("Enter")}
      onKeyPress={({ nativeEvent: { key } }) => {
        written.current = writtenKeys.get(key);
        if (written.current) onTerminalKey(key);
      }}
      submitBehavior="submit"
      autoCapitalize="none"
      autoComplete="off"
      autoCorrect={false}
      spellCheck={false}
      smartInsertDelete={false}
      keyboardType="ascii-capable"
      importantForAutofill="no"
      caretHidden
      contextMenuHidden
      accessibilityLabel="Terminal input"
      style={styles.input}
    />
  );
}

const styles = StyleSheet.create({
  input: { position: "absolute", left: 0, bottom: 0, width: 1, height: 1, opacity: 0, padding: 0 },
});
