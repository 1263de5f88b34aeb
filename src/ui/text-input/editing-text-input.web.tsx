import { useImperativeHandle, useRef, useState } from "react";
import { TextInput, type TextInputInstance } from "react-native";
import { domElement } from "../dom-element";
import type { EditingTextInputHandle, EditingTextInputProps } from "./editing-text-input-props";
import type { TextElement } from "./text-element";

export function EditingTextInput({ ref, initialValue, ...input }: EditingTextInputProps) {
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
        target.value = text;
        if (selection) target.setSelectionRange(selection.start, selection.end);
      },
      reset: () => handle.replaceText(""),
      getNativeRef: element,
      setSelectionRange: (start, end) => element()?.setSelectionRange(start, end),
    };
    return handle;
  }, []);

  // On a phone Enter also puts the keyboard away; here it would only lose the focus.
  return <TextInput blurOnSubmit={false} {...input} ref={field} defaultValue={firstText} />;
}
