import type { ShortcutKeyEvent } from "./shortcut-combo";

const pressable = [
  "button, a[href], summary, input:is([type=button], [type=submit], [type=reset], [type=checkbox], [type=radio])",
  ...["button", "link", "checkbox", "radio", "switch", "tab", "option"].map((role) => `[role=${role}]`),
  "[role^=menuitem]",
].join();

/** Whether Enter or the space bar presses the control that has the focus. Then it is no shortcut. */
export function pressesTarget(
  { key, code, metaKey, ctrlKey, altKey }: ShortcutKeyEvent,
  target: EventTarget | null,
): boolean {
  if (metaKey || ctrlKey || altKey || !(key === "Enter" || code === "Space")) return false;
  return target instanceof Element && target.closest(pressable) !== null;
}
