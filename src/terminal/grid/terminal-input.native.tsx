import { useImperativeHandle, useRef, useState, type Ref } from "react";
import { TextInput, type TextInputInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { TerminalInputHandle } from "./grid-terminal";

interface Props {
  ref?: Ref<TerminalInputHandle>;
  isKeyboardVisible: boolean;
  onFocus: () => void;
  onInput: (text: string) => void;
  /** For keys that are no text, by name. */
  onTerminalKey: (key: string) => void;
}

/** Something has to be there for the keyboard to take away. */
const held = " ";

/** Takes the keyboard of the phone for a terminal, which has no text field to be seen. */
export function TerminalInput({ ref, isKeyboardVisible, onFocus, onInput, onTerminalKey }: Props) {
  const field = useRef<TextInputInstance>(null);
  const [text, setText] = useState(held);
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
    if (next === "") onTerminalKey("Backspace");
    else if (next !== held) onInput(next.startsWith(held) ? next.slice(held.length) : next);
    // Shown first, so that the field is emptied even when it is typed in twice between two drawings.
    setText(next);
    requestAnimationFrame(() => setText(held));
  }

  return (
    <TextInput
      ref={field}
      value={text}
      onChangeText={takeText}
      onFocus={onFocus}
      onSubmitEditing={() => onTerminalKey("Enter")}
      onKeyPress={({ nativeEvent: { key } }) => {
        if (key.length > 1 && key !== "Backspace" && key !== "Enter") onTerminalKey(key);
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
