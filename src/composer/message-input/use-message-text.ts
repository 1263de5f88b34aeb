import { useLayoutEffect, useRef, useState } from "react";
import type { DraftTextReplacement } from "@/providers/form/input-draft";
import type { EditingTextInputHandle, TextSelection } from "@/ui/text-input/editing-text-input-props";
import { useStableEvent } from "@/ui/use-stable-event";
import type { ComposerInputSnapshot } from "./composer-input-snapshot";
import { growWithText, hasFocus, readSelection } from "./field-on-page";
import type { TextSource } from "./text-source";

interface Options {
  textSource: TextSource;
  textReplacement: DraftTextReplacement;
  onChangeText: (text: string) => void;
  onSelectionChange?: ((selection: TextSelection) => void) | undefined;
}

const isFilled = (text: string) => /\S/.test(text);
const caretAt = (place: number): TextSelection => ({ start: place, end: place });
const caretAfter = ({ length }: string): TextSelection => caretAt(length);

/** Where the caret stands between the same letters as before, in a text that has changed around it. */
function followCaret({ text, selection }: ComposerInputSnapshot, next: string): TextSelection {
  const { end } = selection;
  const isBehind = end === text.length || !next.startsWith(text.slice(0, end));
  return caretAt(isBehind ? Math.max(0, next.length - (text.length - end)) : end);
}

/**
 * The text of a message input, which lives in its field and not in React's state: typing draws nothing. Only whether
 * there is a text at all is drawn, and so changes with the first letter and the last.
 */
export function useMessageText({ textSource, textReplacement, onChangeText, onSelectionChange }: Options) {
  const field = useRef<EditingTextInputHandle>(null);
  const [initialText] = useState(textSource.getSnapshot);
  const [hasText, setHasText] = useState(() => isFilled(initialText));
  const held = useRef({
    text: initialText,
    selection: caretAfter(initialText),
    hasText,
    replacementKey: textReplacement.key,
    /** A field that appears with a text has its caret in front of it, until it is moved. */
    isCaretPlaced: initialText === "",
  });

  useLayoutEffect(() => growWithText(field.current), []);

  const hold = useStableEvent((text: string) => {
    held.current.text = text;
    growWithText(field.current);
    if (held.current.hasText === isFilled(text)) return;
    held.current.hasText = !held.current.hasText;
    setHasText(held.current.hasText);
  });

  const changeText = useStableEvent((text: string) => {
    hold(text);
    onChangeText(text);
  });
  const changeSelection = useStableEvent((selection: TextSelection) => {
    held.current.isCaretPlaced = true;
    held.current.selection = selection;
    onSelectionChange?.(selection);
  });
  const getText = useStableEvent(() => field.current?.getText() ?? held.current.text);
  const focus = useStableEvent(() => {
    field.current?.focus();
    if (held.current.isCaretPlaced || !hasFocus(field.current)) return;
    held.current.isCaretPlaced = true;
    const { end } = caretAfter(getText());
    field.current?.setSelectionRange?.(end, end);
  });
  const getInputSnapshot = useStableEvent((): ComposerInputSnapshot => {
    // The field is asked, since pages tell late that the selection has changed.
    return { text: getText(), selection: readSelection(field.current) ?? held.current.selection };
  });
  // The owner knows already what it puts into the field, and hears nothing of it.
  useLayoutEffect(() => {
    const { key, text } = textReplacement;
    if (held.current.replacementKey === key) return;
    held.current.replacementKey = key;
    // The person may be typing: then the caret keeps its place in the text.
    const caret = hasFocus(field.current) ? followCaret(getInputSnapshot(), text) : undefined;
    field.current?.replaceText(text, caret);
    hold(text);
  }, [textReplacement, hold, getInputSnapshot]);

  const replaceText = useStableEvent((text: string, selection?: TextSelection) => {
    const next = selection ?? caretAfter(text);
    field.current?.replaceText(text, next);
    held.current.selection = next;
    changeText(text);
  });
  return { field, focus, initialText, hasText, changeText, changeSelection, getText, getInputSnapshot, replaceText };
}
