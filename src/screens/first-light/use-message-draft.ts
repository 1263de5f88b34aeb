import { useEffect, useRef, useState } from "react";
import { useStore } from "zustand";
import { createStore } from "zustand/vanilla";
import type { EditingTextInputHandle } from "@/ui/text-input/editing-text-input-props";

/** What is half said to each agent, while the page lives. */
const texts = createStore<ReadonlyMap<string, string>>(() => new Map());

/** What the person is about to say. */
export function useMessageDraft(key: string) {
  const field = useRef<EditingTextInputHandle>(null);
  const getSnapshot = () => texts.getState().get(key) ?? "";
  const [initialText] = useState(getSnapshot);
  const isEmpty = useStore(texts, (all) => !all.get(key)?.trim());
  // A message that could not be sent comes back, even when the conversation was left and opened again meanwhile.
  useEffect(
    () =>
      texts.subscribe((all) => {
        const text = all.get(key) ?? "";
        if (field.current?.getText() !== text) field.current?.replaceText(text);
      }),
    [key],
  );
  const setText = (text: string) => texts.setState((all) => new Map(all).set(key, text), true);
  return { field, initialText, isEmpty, getSnapshot, setText };
}
export type MessageDraft = ReturnType<typeof useMessageDraft>;
