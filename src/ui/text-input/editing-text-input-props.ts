import type { Ref } from "react";
import type { TextInputProps } from "react-native";
import type { TextElement } from "./text-element";

export interface TextSelection {
  start: number;
  end: number;
}

/** What drives a text input: its text lives in the input, not with its owner. */
export interface EditingTextInputHandle {
  focus: () => void;
  blur: () => void;
  getText: () => string;
  /** Shows the text, and selects in it when told to. The owner's `onChangeText` is not called. */
  replaceText: (text: string, selection?: TextSelection) => void;
  /** Empties the input. */
  reset: () => void;
  /** In a page alone. */
  getNativeRef?: () => TextElement | null;
  /** In a page alone: elsewhere replace the text and select in one go. */
  setSelectionRange?: (start: number, end: number) => void;
}

export interface EditingTextInputProps extends Omit<TextInputProps, "ref" | "value" | "defaultValue" | "selection"> {
  ref?: Ref<EditingTextInputHandle>;
  /** The text to start with. Later values change nothing: use the handle. */
  initialValue?: string;
}
