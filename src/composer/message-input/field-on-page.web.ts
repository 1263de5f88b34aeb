import type { EditingTextInputHandle, TextSelection } from "@/ui/text-input/editing-text-input-props";

// What the page itself knows of a field.

type Field = EditingTextInputHandle | null;

export function hasFocus(field: Field): boolean {
  const element = field?.getNativeRef?.();
  return element != null && element === document.activeElement;
}

/** Whether text is selected in the conversation above the field. Focusing the field would undo that. */
export function isTextSelectedAbove(field: Field): boolean {
  const conversation = field?.getNativeRef?.()?.closest("[data-testid=composer-viewport]");
  const selection = getSelection();
  return selection?.isCollapsed === false && conversation?.contains(selection.anchorNode) === true;
}

export function readSelection(field: Field): TextSelection | null {
  const { selectionStart: start, selectionEnd: end } = field?.getNativeRef?.() ?? {};
  return typeof start === "number" && typeof end === "number" ? { start, end } : null;
}

/** Makes the field as tall as its text, in browsers where that does not go by itself. */
export function growWithText(field: Field): void {
  const element = field?.getNativeRef?.();
  if (!element || CSS.supports("field-sizing", "content")) return;
  element.style.height = "auto";
  element.style.height = `${element.scrollHeight}px`;
}
