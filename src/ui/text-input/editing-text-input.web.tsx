import { useImperativeHandle, useRef, useState, type Ref } from "react";
import { TextInput, type TextInputInstance } from "react-native";
import { domElement } from "../dom-element";
import type { EditingTextInputHandle, EditingTextInputProps } from "./editing-text-input-props";

export interface WebTextInputHandle extends EditingTextInputHandle {
  getNativeRef: () => HTMLInputElement | HTMLTextAreaElement | null;
  setSelectionRange: (start: number, end: number) => void;
}

interface Props extends Omit<EditingTextInputProps, "ref"> {
  ref?: Ref<WebTextInputHandle>;
}

export function EditingTextInput({ ref, initialValue, ...input }: Props) {
  const field = useRef<TextInputInstance>(null);
  // An untouched field would take a later default for its text.
  const [firstText] = useState(initialValue);

  useImperativeHandle(ref, () => {
    const element = () => domElement(field.current) as HTMLInputElement | HTMLTextAreaElement | null;
    const handle: WebTextInputHandle = {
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
