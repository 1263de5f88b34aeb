import { useEffect, type RefObject } from "react";
import type { EditorFieldActions } from "./editor-field-actions";
import type { UnsavedComment } from "@/session/reviews/unsaved-comments";

/** Gives the field the focus, unless it comes back without having had it. */
export function useEditorField(
  input: RefObject<{ focus: () => void } | null>,
  unsaved: UnsavedComment,
  _actions: EditorFieldActions,
): void {
  useEffect(() => {
    if (unsaved.cursor !== null) input.current?.focus();
  }, [input, unsaved]);
}
