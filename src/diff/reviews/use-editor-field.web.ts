import { useEffect, useLayoutEffect, type RefObject } from "react";
import { isImeComposingKeyboardEvent } from "@/ui/keyboard/is-ime-composing";
import type { EditingTextInputHandle } from "@/ui/text-input/editing-text-input-props";
import { useStableEvent } from "@/ui/use-stable-event";
import type { EditorFieldActions } from "./editor-field-actions";
import type { UnsavedComment } from "@/session/reviews/unsaved-comments";

/**
 * Gives the field the focus, and keys: Escape cancels, Ctrl+Enter or Cmd+Enter saves. A field that comes back has its cursor
 * where it was: its line may have been out of sight, or another diff loaded.
 */
export function useEditorField(
  input: RefObject<EditingTextInputHandle | null>,
  unsaved: UnsavedComment,
  { cancel, save }: EditorFieldActions,
): void {
  useLayoutEffect(() => {
    const element = input.current?.getNativeRef?.();
    if (!element) return;
    const { cursor } = unsaved;
    if (cursor !== null) {
      // In this order the cursor is in sight in a long text.
      element.setSelectionRange(cursor, cursor);
      element.focus();
      // With the buttons below the field.
      element.parentElement?.scrollIntoView({ block: "nearest" });
    }
    // A phone's keyboard comes up over it a moment later.
    const stayInSight = () =>
      requestAnimationFrame(() => {
        if (element === document.activeElement) element.parentElement?.scrollIntoView({ block: "nearest" });
      });
    window.visualViewport?.addEventListener("resize", stayInSight);
    return () => {
      window.visualViewport?.removeEventListener("resize", stayInSight);
      if (element === document.activeElement) unsaved.setCursor(element.selectionStart);
    };
  }, [input, unsaved]);

  const press = useStableEvent((event: KeyboardEvent) => {
    if (isImeComposingKeyboardEvent(event)) return;
    const saves = event.key === "Enter" && !event.shiftKey && (event.metaKey || event.ctrlKey);
    if (!saves && event.key !== "Escape") return;
    event.preventDefault();
    event.stopPropagation();
    if (saves) save();
    else cancel();
  });
  useEffect(() => {
    const element: HTMLElement | null | undefined = input.current?.getNativeRef?.();
    element?.addEventListener("keydown", press);
    return () => element?.removeEventListener("keydown", press);
  }, [input, press]);
}
