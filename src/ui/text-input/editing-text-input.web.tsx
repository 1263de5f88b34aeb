import { useImperativeHandle, useRef, useState } from "react";
import { TextInput, type TextInputInstance, type TextInputKeyPressEvent } from "react-native";
import { domElement } from "../dom-element";
import type { EditingTextInputHandle, EditingTextInputProps } from "./editing-text-input-props";
import { changeOnce, replaceUndoably } from "./replace-undoably";
import type { TextElement } from "./text-element";

/** The height of the text, where browsers know this; elsewhere two lines. */
const growing: object = { fieldSizing: "content" };

/** Not the one that ends the composing of a word. */
function isPlainEnter({ key, shiftKey, isComposing, keyCode }: KeyboardEvent): boolean {
  return key === "Enter" && !shiftKey && !isComposing && keyCode !== 229;
}

/**
 * Selects the text at once, and again in case the end of a press has undone that. The library selects only afterwards:
 * the first letters of quick typing were then selected too, and the next letter replaced them.
 */
function selectText(field: TextElement): void {
  field.select();
  const { value } = field;
  setTimeout(() => {
    if (document.activeElement === field && field.value === value) field.select();
  });
}

export function EditingTextInput({
  ref,
  initialValue,
  selectTextOnFocus,
  onChangeText,
  ...input
}: EditingTextInputProps) {
  const field = useRef<TextInputInstance>(null);
  // An untouched field would take a later default for its text.
  const [firstText] = useState(initialValue);

  useImperativeHandle(ref, () => {
    const element = () => domElement(field.current) as TextElement | null;
    const handle: EditingTextInputHandle = {
      focus: () => element()?.focus(),
      blur: () => element()?.blur(),
      getText: () => element()?.value ?? "",
      replaceText: (text, selection) => {
        const target = element();
        if (!target) return;
        // The text is set directly where the field has no focus, since browsers edit no other field, and where the
        // owner corrects what is being typed: as a step of its own, that correction would be made again at each undo.
        const isEdited = document.activeElement === target && changeOnce(() => replaceUndoably(target, text));
        if (!isEdited) target.value = text;
        if (selection) target.setSelectionRange(selection.start, selection.end);
      },
      reset: () => handle.replaceText(""),
      getNativeRef: element,
      setSelectionRange: (start, end) => element()?.setSelectionRange(start, end),
    };
    return handle;
  }, []);

  const { multiline, numberOfLines, submitBehavior, onSubmitEditing, style } = input;
  /** Pages know no field of several lines that is sent with Enter. */
  function submitLines(event: TextInputKeyPressEvent) {
    input.onKeyPress?.(event);
    if (!multiline || submitBehavior !== "submit") return;
    if (!isPlainEnter(event.nativeEvent as unknown as KeyboardEvent)) return;
    event.preventDefault();
    const { value: text = "" } = (domElement(field.current) as TextElement | null) ?? {};
    onSubmitEditing?.({ ...event, nativeEvent: { target: 0, eventCount: 0, text } });
  }

  return (
    <TextInput
      // On a phone Enter also puts the keyboard away; here it would only lose the focus.
      blurOnSubmit={false}
      {...input}
      ref={field}
      defaultValue={firstText}
      onChangeText={(text) => void changeOnce(() => onChangeText?.(text))}
      onFocus={(event) => {
        if (selectTextOnFocus) selectText(event.target as unknown as TextElement);
        input.onFocus?.(event);
      }}
      onKeyPress={submitLines}
      style={multiline && numberOfLines === undefined ? [style, growing] : style}
    />
  );
}
