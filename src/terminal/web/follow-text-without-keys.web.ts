import type { Terminal } from "@xterm/xterm";

/**
 * Text can come without a key: an emoji from a list, or dictation. As long as the emulator works for screen readers it
 * leaves such text in its field, so it is taken from there.
 */
export function followTextWithoutKeys(terminal: Terminal): void {
  const field = terminal.textarea!;
  let isKeyDown = false;
  field.addEventListener("keydown", () => (isKeyDown = true));
  field.addEventListener("keyup", () => (isKeyDown = false));
  field.addEventListener("blur", () => (isKeyDown = false));
  field.addEventListener("input", (event) => {
    const { data, inputType, isComposing } = event;
    if (!terminal.options.screenReaderMode || isKeyDown || isComposing || inputType !== "insertText" || !data) return;
    terminal.input(data);
    field.value = "";
  });
}
