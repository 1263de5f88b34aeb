import { useRef, useState } from "react";
import type { EditingTextInputHandle } from "@/ui/text-input/editing-text-input-props";

/** What is half said to each agent, while the page lives. */
const texts = new Map<string, string>();

/** What the person is about to say. */
export function useMessageDraft(key: string) {
  const field = useRef<EditingTextInputHandle>(null);
  const [initialText] = useState(() => texts.get(key) ?? "");
  const [isEmpty, setIsEmpty] = useState(!initialText.trim());
  const noticeText = (text: string) => {
    texts.set(key, text);
    setIsEmpty(!text.trim());
  };
  return {
    field,
    initialText,
    isEmpty,
    /** After the person typed. */
    noticeText,
    getSnapshot: () => field.current?.getText() ?? "",
    setText: (text: string) => {
      field.current?.replaceText(text);
      noticeText(text);
    },
  };
}
export type MessageDraft = ReturnType<typeof useMessageDraft>;
