import { BottomSheetTextInput, useBottomSheetInternal } from "@gorhom/bottom-sheet";
import { startTransition, useImperativeHandle, useRef, useState } from "react";
import { TextInput, type TextInputInstance } from "react-native";
import { withUnistyles } from "react-native-unistyles";
import type { EditingTextInputHandle, EditingTextInputProps, TextSelection } from "./editing-text-input-props";

/** Lets the sheet around it follow the keyboard. Its type does not tell that it takes what a TextInput takes. */
const SheetTextInput = withUnistyles(BottomSheetTextInput) as unknown as typeof TextInput;

interface Given {
  text: string;
  selection?: TextSelection;
  /** Being put into the field, whatever the user has typed there. */
  isPushed: boolean;
}

export function EditingTextInput({ ref, initialValue = "", onChangeText, ...input }: EditingTextInputProps) {
  const field = useRef<TextInputInstance>(null);
  const text = useRef(initialValue);
  const [given, setGiven] = useState<Given>({ text: initialValue, isPushed: false });
  const Input = useBottomSheetInternal(true) ? SheetTextInput : TextInput;

  useImperativeHandle(ref, () => {
    const handle: EditingTextInputHandle = {
      focus: () => field.current?.focus(),
      blur: () => field.current?.blur(),
      getText: () => text.current,
      replaceText: (next, selection) => {
        text.current = next;
        setGiven({ text: next, selection, isPushed: true });
        // A field with a value puts it back over all that is typed, so it has one for a single drawing only.
        startTransition(() => setGiven({ text: next, isPushed: false }));
      },
      reset: () => handle.replaceText(""),
    };
    return handle;
  }, []);

  return (
    <Input
      {...input}
      ref={field}
      defaultValue={given.text}
      value={given.isPushed ? given.text : undefined}
      selection={given.isPushed ? given.selection : undefined}
      onChangeText={(next) => {
        text.current = next;
        onChangeText?.(next);
      }}
    />
  );
}
