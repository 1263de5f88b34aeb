import type { EditingTextInputHandle } from "@/ui/text-input/editing-text-input-props";

/** Makes the field as tall as its text, in browsers where that does not go by itself. */
export function growWithText(field: EditingTextInputHandle | null): void {
  const element = field?.getNativeRef?.();
  if (!element || CSS.supports("field-sizing", "content")) return;
  element.style.height = "auto";
  element.style.height = `${element.scrollHeight}px`;
}
