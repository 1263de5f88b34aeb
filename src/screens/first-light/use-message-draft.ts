import { useRef, useState } from "react";
import type { EditingTextInputHandle } from "@/ui/text-input/editing-text-input-props";

/** What the person is about to say. */
export function useMessageDraft() {
  const field = useRef<EditingTextInputHandle>(null);
  const [isEmpty, setIsEmpty] = useState(true);
  const noticeText = (text: string) => setIsEmpty(!text.trim());
  return {
    field,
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
